/*
 * Shows a line of error text with the name of the selected conversation when the interaction
 * stored in the message has ended in an error. In any other state it draws nothing.
 */
import { tr } from '../../../../localization/locale_tools';
import { ConversationInteractionStatus } from '../../../../shared/conversation_records';
import { useConversationUsernameWithFallback } from '../../../../store/conversations/hooks';
import {
  useSelectedConversationKey,
  useSelectedIsPrivate,
  useSelectedIsPublic,
} from '../../../../store/conversations/selected';
import { useMessageInteractionNotification } from '../../../../store/messages/notice_hooks';
import styles from './notices.module.css';

/** The notice that leaving a group has failed. */
export function InteractionNotification({ messageId }: { messageId: string }) {
  const conversationId = useSelectedConversationKey();
  const groupName = useConversationUsernameWithFallback(true, conversationId);
  const isPrivate = useSelectedIsPrivate();
  const isPublic = useSelectedIsPublic();
  const interaction = useMessageInteractionNotification(messageId);
  const hasFailed = interaction?.interactionStatus === ConversationInteractionStatus.Error;
  // The text speaks of leaving a group, so private chats and public conversations are ruled out
  // even if their interaction has failed.
  if (!hasFailed || isPrivate || isPublic) return null;
  return (
    <p id={`convo-interaction-${conversationId}`} className={styles.failure}>
      {tr('groupLeaveErrorFailed', { group_name: groupName })}
    </p>
  );
}
