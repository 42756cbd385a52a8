import { dayLabel } from '../../../common/chat_texts';
import styles from './item.module.css';

/** Above the first message of a day, and at the top edge while that day is read. */
export function MessageDateBreak({
  timestamp,
  messageId,
}: {
  timestamp: number;
  messageId: string;
}) {
  return (
    <div id={`date-break-${messageId}`} className={styles.dateBreak}>
      <span>{dayLabel(timestamp, Date.now())}</span>
    </div>
  );
}
