import { tr } from '../../../localization/locale_tools';
import { findAndFormatContact } from '../../../messaging/messages/render_props/reactors';
import { shortenDisplayName } from '../../../messaging/profiles/shorten_display_name';
import { PubKey } from '../../../shared/pub_key';
import { useSelectedIsPublic } from '../../../store/conversations/selected';
import { nativeEmojiData } from '../../../ui/emoji/emoji_data';
import { Localizer } from '../../../ui/text/Localizer';
import styles from './reactions.module.css';

interface ReactionPopupProps {
  emoji: string;
  count: number;
  /** Those that are known, of all that are counted. */
  senders: string[];
  onClick: () => void;
}

/** Says who chose an emoji. */
export function ReactionPopup({ emoji, count, senders, onClick }: ReactionPopupProps) {
  const isInCommunity = useSelectedIsPublic();
  const contacts = senders.map(findAndFormatContact);
  const others = contacts.filter(({ isMe }) => !isMe);
  const names = others.map(({ pubkey, profileName }) => {
    const shortId = PubKey.shorten(pubkey);
    if (!profileName) return shortId;
    const name = shortenDisplayName(profileName);
    return isInCommunity ? `${name} ${shortId}` : name;
  });
  const text = describe(names, count, others.length < contacts.length);
  const id = nativeEmojiData?.ids[emoji];
  return (
    <button type="button" className={styles.popup} onClick={onClick}>
      <span>
        <Localizer {...text} emoji_name={id ? `:${id}:` : emoji} />
      </span>
      <span className={styles.popupEmoji}>{emoji}</span>
    </button>
  );
}

function describe(names: string[], count: number, isOursToo: boolean) {
  const [name = tr('unknown'), other_name = tr('unknown')] = names;
  const others = { count: String(count - 1) };
  if (isOursToo) {
    if (count === 1) return { token: 'emojiReactsHoverYouNameDesktop' } as const;
    if (count === 2) return { token: 'emojiReactsHoverYouNameTwoDesktop', name } as const;
    return { token: 'emojiReactsHoverYouNameMultipleDesktop', ...others } as const;
  }
  if (count === 1) return { token: 'emojiReactsHoverNameDesktop', name } as const;
  if (count === 2) return { token: 'emojiReactsHoverNameTwoDesktop', name, other_name } as const;
  return { token: 'emojiReactsHoverTwoNameMultipleDesktop', name, ...others } as const;
}
