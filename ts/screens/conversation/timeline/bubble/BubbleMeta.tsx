import { useMessagePropsByMessageId } from '../../../../store/messages/hooks';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import { clock } from '../../../common/chat_texts';
import { useTimeZone } from '../../../common/hooks/use_clock';
import { describeStatus, TICKS } from '../../../common/ticks';
import styles from './bubble.module.css';

interface BubbleMetaProps {
  messageId: string;
  onMedia?: boolean;
}

/** The time of a message. Our own messages also have an icon for their status. */
export function BubbleMeta({ messageId, onMedia = false }: BubbleMetaProps) {
  const message = useMessagePropsByMessageId(messageId);
  useTimeZone();
  if (!message) return null;
  const { direction, status, serverTimestamp, timestamp } = message.propsForMessage;
  const isOurs = direction === 'outgoing';
  const time = serverTimestamp || timestamp;
  if (!time) return null;
  const look = onMedia ? styles.metaOnMedia : isOurs ? styles.metaMine : styles.metaTheirs;
  return (
    <span className={`${styles.meta} ${look}`}>
      {clock(time)}
      {isOurs && status && (
        <span className={styles[status]}>
          <ZeltoIcon {...TICKS[status]} title={describeStatus(status)} />
        </span>
      )}
    </span>
  );
}

/** An empty element at the end of a text, which leaves room for the time in the last line. */
export function MetaSpacer({ mine }: { mine: boolean }) {
  return <span className={mine ? styles.spacerMine : styles.spacerTheirs} />;
}
