import { formatFullDate } from '../../../../localization/formats/generics';
import { useMessagePropsByMessageId } from '../../../../store/messages/hooks';
import { useIsDetailMessageView } from '../../../common/contexts';
import { MessageAttachment } from './attachments/MessageAttachment';
import { Bubble } from './Bubble';
import styles from './content.module.css';
import { MessageAuthorText } from './MessageAuthorText';
import { MessageAvatar } from './MessageAvatar';

/** The bubble and files of a message. In groups and communities it adds the author's name and avatar. */
export function MessageContentWithStatuses({ messageId }: { messageId: string }) {
  const isDetailView = useIsDetailMessageView();
  const message = useMessagePropsByMessageId(messageId);
  if (!message) return null;
  const { direction, conversationType, serverTimestamp, timestamp } = message.propsForMessage;
  const isIncoming = direction === 'incoming' || isDetailView;
  const showsAuthor = direction === 'incoming' && conversationType !== 'private' && !isDetailView;
  const time = serverTimestamp || timestamp;
  return (
    <>
      {showsAuthor && message.firstMessageOfSeries && <MessageAuthorText messageId={messageId} />}
      <div
        className={isIncoming ? styles.incomingRow : styles.outgoingRow}
        title={time ? formatFullDate(new Date(time)) : undefined}
      >
        {showsAuthor && <MessageAvatar messageId={messageId} />}
        <div className={styles.main}>
          <Bubble messageId={messageId} />
          <MessageAttachment messageId={messageId} />
        </div>
      </div>
    </>
  );
}
