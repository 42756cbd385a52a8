/** Badges with the number of unread messages. They are hidden if there are none. */
import { CONVERSATION } from '../../util/constants';
import styles from './count_badges.module.css';

interface CountProps {
  count?: number;
}

/** The number of unread messages, on the upper edge of the parent element. */
export function VessaUnreadCount({ count }: CountProps) {
  return drawBadge(styles.unread, CONVERSATION.MAX_CONVO_UNREAD_COUNT, count);
}

/** The number of unread messages on a button of the navigation rail. */
export function VessaNotificationCount({ count }: CountProps) {
  return drawBadge(styles.notification, CONVERSATION.MAX_GLOBAL_UNREAD_COUNT, count);
}

function drawBadge(place: string, limit: number, count = 0) {
  if (count === 0) return null;
  return (
    <div className={`${styles.badge} ${place}`}>
      {Math.min(count, limit)}
      {count > limit && <span>+</span>}
    </div>
  );
}
