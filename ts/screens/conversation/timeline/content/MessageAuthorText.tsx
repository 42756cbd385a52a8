/*
 * Draws the author's name as a button that opens the user details for the message. It checks only
 * that the author is known, so the caller has to decide which messages show a name.
 */
import { useSelectedConversationKey } from '../../../../store/conversations/selected';
import { useMessageAuthor } from '../../../../store/messages/hooks';
import { useShowUserDetailsCbFromMessage } from '../../../actions/user_details';
import { ContactName } from '../../../common/ContactName';
import styles from './content.module.css';

/** The author's name above the first message of a series, in groups and communities. */
export function MessageAuthorText({ messageId }: { messageId: string }) {
  const conversationId = useSelectedConversationKey();
  const author = useMessageAuthor(messageId);
  // Can be undefined, in which case a click on the name does nothing.
  const showDetails = useShowUserDetailsCbFromMessage();
  if (!author) return null;
  return (
    <button
      type="button"
      tabIndex={-1}
      className={styles.author}
      onClick={() => void showDetails?.({ messageId })}
    >
      <ContactName
        pubkey={author}
        contactNameContext="message-author"
        conversationId={conversationId}
      />
    </button>
  );
}
