import { useConversationRealName, useHasNickname } from '../../../../store/conversations/hooks';
import styles from './header.module.css';

/** The contact's own name, shown below the nickname that we have given them. */
export function UsernameFallback({ conversationId }: { conversationId: string }) {
  const hasNickname = useHasNickname(conversationId);
  const name = useConversationRealName(conversationId);
  if (!hasNickname || !name) return null;
  return (
    <div className={styles.subtle} data-testid="fallback-display-name">
      ({name})
    </div>
  );
}
