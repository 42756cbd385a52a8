import { dayLabel } from '../../../common/chat_texts';
import { useClock } from '../../../common/hooks/use_clock';
import styles from './item.module.css';

/**
 * The date above the first message of a day. Sticks to the top edge while messages of that day are in view.
 */
export function MessageDateBreak({
  timestamp,
  messageId,
}: {
  timestamp: number;
  messageId: string;
}) {
  const day = useClock(now => dayLabel(timestamp, now));
  return (
    <div id={`date-break-${messageId}`} className={styles.dateBreak}>
      <span>{day}</span>
    </div>
  );
}
