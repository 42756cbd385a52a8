import type { CSSProperties } from 'react';
import { tr } from '../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../messaging/communities/blinded_ids';
import { PubKey } from '../../shared/pub_key';
import {
  useConversationRealName,
  useConversationUsernameWithFallback,
  useIsPublic,
  useNickname,
} from '../../store/conversations/hooks';
import styles from './contact_name.module.css';
import { OwnMark } from './OwnMark';

interface PlaceRules {
  /** The name shown for ourselves. */
  us: 'you' | 'noteToSelf';
  /**
   * Adds the short id in communities, where several members may have the same name. With "unblinded", leaves
   * it out for members of whom we only know the blinded id.
   */
  showsId?: 'always' | 'unblinded';
  isOneLine?: boolean;
}

/** How a name is shown in each part of the window. */
const PLACES = {
  'conversation-list-item': { us: 'noteToSelf' },
  'conversation-list-item-search': { us: 'noteToSelf' },
  'quoted-message-composition': { us: 'you' },
  'message-author': { us: 'you', showsId: 'always' },
  'message-info-author': { us: 'you', showsId: 'unblinded', isOneLine: true },
  'member-list-item': { us: 'you', isOneLine: true },
  'member-list-item-mention-row': { us: 'you', isOneLine: true },
  'contact-list-row': { us: 'noteToSelf', isOneLine: true },
  'quote-author': { us: 'you' },
  'react-list-modal': { us: 'you' },
  'message-search-result-conversation': { us: 'noteToSelf' },
  'message-search-result-from': { us: 'you' },
} as const satisfies Record<string, PlaceRules>;

type ContactNameContext = keyof typeof PLACES;

interface ContactNameProps {
  pubkey: string;
  contactNameContext: ContactNameContext;
  /** The conversation in which the name is shown. */
  conversationId?: string;
  extraNameStyle?: CSSProperties;
}

export function ContactName({
  pubkey,
  contactNameContext,
  conversationId,
  extraNameStyle,
}: ContactNameProps) {
  const { us, showsId, isOneLine }: PlaceRules = PLACES[contactNameContext];
  const isUs = isUsAnyTolvanFromCache(pubkey);
  const isInCommunity = useIsPublic(conversationId);
  const name = useName(pubkey, contactNameContext);
  const shortId = PubKey.shorten(pubkey);
  const isIdShown = showsId === 'always' || (showsId === 'unblinded' && !PubKey.isBlinded(pubkey));
  return (
    <span dir="auto" className={styles.contact}>
      <span className={isOneLine ? styles.oneLine : styles.name} style={extraNameStyle}>
        {isUs ? tr(us) : name}
      </span>
      {isUs && us === 'noteToSelf' && <OwnMark />}
      {name !== shortId && !isUs && isInCommunity && isIdShown && <span>{shortId}</span>}
    </span>
  );
}

function useName(id: string, context: ContactNameContext): string {
  const nickname = useNickname(id);
  const realName = useConversationRealName(id);
  const name = useConversationUsernameWithFallback(true, id);
  const isBoth = context === 'conversation-list-item-search' && nickname && realName;
  return isBoth ? `${nickname} (${realName})` : name;
}
