/*
 * Lays out one message as a row with the avatar, unless it is to be hidden, and the bubble. The
 * row's tooltip shows the full date.
 */
import { formatFullDate } from '../../../../localization/formats/generics';
import {
  useHideAvatarInMsgList,
  useMessageDirectionIncoming,
  useMessageServerTimestamp,
  useMessageTimestamp,
} from '../../../../store/messages/hooks';
import { CONVERSATION } from '../../../../util/constants';
import { useIsDetailMessageView } from '../../../common/contexts';
import { Bubble } from './Bubble';
import styles from './content.module.css';
import { MessageAvatar } from './MessageAvatar';

export function MessageContent({ messageId }: { messageId: string }) {
  const isDetailView = useIsDetailMessageView();
  const isIncoming = useMessageDirectionIncoming(messageId, isDetailView);
  const hasNoAvatar = useHideAvatarInMsgList(messageId, isDetailView);
  const serverTimestamp = useMessageServerTimestamp(messageId);
  const sentAt = useMessageTimestamp(messageId);
  // The server's time wins. If it is missing or 0, the message's own timestamp is used.
  const time = serverTimestamp || sentAt;
  // A time that is missing, 0 or equal to the fallback constant counts as unknown, and the row
  // then has no tooltip.
  const isTimeKnown = time && time !== CONVERSATION.LAST_JOINED_FALLBACK_TIMESTAMP;
  return (
    <div
      className={isIncoming ? styles.incomingRow : styles.outgoingRow}
      title={isTimeKnown ? formatFullDate(new Date(time)) : undefined}
    >
      {!hasNoAvatar && <MessageAvatar messageId={messageId} />}
      <div className={styles.main}>
        <Bubble messageId={messageId} />
      </div>
    </div>
  );
}
