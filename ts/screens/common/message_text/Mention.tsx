import { tr } from '../../../localization/locale_tools';
import { isUsAnyTolvanFromCache } from '../../../messaging/communities/blinded_ids';
import { PubKey } from '../../../shared/pub_key';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import styles from './message_text.module.css';

interface MentionProps {
  id: string;
  isPublic?: boolean;
}

/** The name of a mentioned person in a text. */
export function Mention({ id, isPublic }: MentionProps) {
  return (
    <MentionedName
      id={id}
      name={useConversationUsernameWithFallback(true, id)}
      isPublic={isPublic}
    />
  );
}

interface MentionedNameProps extends MentionProps {
  name: string;
  isInComposer?: boolean;
}

/**
 * A mention whose name is passed in. It doesn't read the store, because the composer renders it in a React
 * root of its own, which has no store.
 */
export function MentionedName({ id, name, isPublic, isInComposer }: MentionedNameProps) {
  const isUs = isUsAnyTolvanFromCache(id);
  const shortId = PubKey.shorten(id);
  const fullName = isPublic && name !== shortId ? `${name} ${shortId}` : name;
  const classNames = [styles.mention, isUs && styles.us, isInComposer && styles.inComposer];
  return (
    <bdi
      className={classNames.filter(Boolean).join(' ')}
      data-user-id={id}
      contentEditable={isInComposer ? false : undefined}
      suppressContentEditableWarning
    >
      @{isUs ? tr('you') : fullName}
    </bdi>
  );
}
