import { useConversationUsernameWithFallback } from '../../../../store/conversations/hooks';
import { useSelectedConversationKey } from '../../../../store/conversations/selected';
import { useMessageAuthorIsUs } from '../../../../store/messages/hooks';
import { Localizer } from '../../../../ui/text/Localizer';
import styles from './notices.module.css';

/** The notice that a message request was accepted. */
export function MessageRequestResponse({ messageId }: { messageId: string }) {
  const name = useConversationUsernameWithFallback(true, useSelectedConversationKey());
  const isOurs = useMessageAuthorIsUs(messageId);
  return (
    <div className={styles.subtle}>
      {isOurs ? (
        <Localizer token="messageRequestYouHaveAccepted" name={name} />
      ) : (
        <Localizer token="messageRequestsAccepted" />
      )}
    </div>
  );
}
