import type { ReactNode } from 'react';
import { tr } from '../../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../../messaging/communities/blinded_ids';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { PubKey } from '../../../shared/pub_key';
import styles from './message_text.module.css';

interface MentionProps {
  /** "@" and the id. */
  text: string;
  isPublic?: boolean;
  /** Where people write, which reads the id back from the element. */
  dataUserId?: string;
  inComposableElement?: boolean;
  children?: ReactNode;
}

/** Somebody's name within a text. */
export function Mention({
  text,
  isPublic,
  dataUserId,
  inComposableElement,
  children,
}: MentionProps) {
  const id = text.slice(1);
  const isUs = isUsAnyTolvanFromCache(id);
  const classNames = [
    styles.mention,
    isUs && styles.us,
    inComposableElement && styles.inComposer,
  ].filter(Boolean);
  return (
    <bdi
      className={classNames.join(' ')}
      data-user-id={dataUserId}
      contentEditable={inComposableElement ? false : undefined}
      suppressContentEditableWarning
    >
      @{isUs ? tr('you') : describe(id, isPublic)}
      {children}
    </bdi>
  );
}

function describe(id: string, isPublic?: boolean): string {
  const name = ConvoHub.use().getNicknameOrRealUsernameOrPlaceholder(id);
  const shortId = PubKey.shorten(id);
  return isPublic && name !== shortId ? `${name} ${shortId}` : name;
}
