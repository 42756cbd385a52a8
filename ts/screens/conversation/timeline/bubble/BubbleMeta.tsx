import {
  useMessageDirection,
  useMessageServerTimestamp,
  useMessageStatus,
  useMessageTimestamp,
} from '../../../../store/messages/hooks';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import { clock } from '../../../common/chat_texts';
import { TICKS } from '../../../common/ticks';
import styles from './bubble.module.css';

interface BubbleMetaProps {
  messageId: string;
  onMedia?: boolean;
}

/** When a message was sent, and how far ours has come. */
export function BubbleMeta({ messageId, onMedia = false }: BubbleMetaProps) {
  const isOurs = useMessageDirection(messageId) === 'outgoing';
  const status = useMessageStatus(messageId);
  const serverTimestamp = useMessageServerTimestamp(messageId);
  const sentAt = useMessageTimestamp(messageId);
  const time = serverTimestamp || sentAt;
  if (!time) return null;
  const look = onMedia ? styles.metaOnMedia : isOurs ? styles.metaMine : styles.metaTheirs;
  return (
    <span className={`${styles.meta} ${look}`}>
      {clock(time)}
      {isOurs && status && (
        <span className={styles[status]}>
          <ZeltoIcon {...TICKS[status]} title={status} />
        </span>
      )}
    </span>
  );
}
