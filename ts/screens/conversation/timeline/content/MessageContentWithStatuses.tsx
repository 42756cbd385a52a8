import { useAppSelector } from '../../../../store/hooks';
import { getLoadedMessage } from '../../../../store/messages/list';
import { clock } from '../../../common/chat_texts';
import styles from './content.module.css';

/** What a person has written. */
export function MessageContentWithStatuses({ messageId }: { messageId: string }) {
  const message = useAppSelector(state => getLoadedMessage(state, messageId));
  if (!message) return null;
  const { direction, text, serverTimestamp, timestamp } = message.propsForMessage;
  return (
    <div className={`zl-bubble ${styles.bubble} ${styles[direction]}`}>
      <span dir="auto" className="message-body">
        {text}
      </span>
      <span className={styles.time}>{clock(serverTimestamp || timestamp)}</span>
    </div>
  );
}
