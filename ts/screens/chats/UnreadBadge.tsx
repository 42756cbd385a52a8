import { useGlobalUnreadMessageCount } from '../../store/conversations/list';
import styles from './chats.module.css';

const MOST = 99;

/** The unread count of all chats, for the rail. */
export function UnreadBadge() {
  const count = useGlobalUnreadMessageCount();
  if (count === 0) return null;
  return <span className={styles.railBadge}>{count > MOST ? `${MOST}+` : count}</span>;
}
