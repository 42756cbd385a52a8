/*
 * Decides on the one line below a message. The checks run from the strongest to the weakest:
 * notices and deleted messages show nothing, a failed outgoing message shows the error, and only
 * then does a running timer count. Even with a timer, the line appears just where it tells
 * something new, so that a long chat doesn't repeat it under each sent message.
 */
import { tr } from '../../../../localization/locale_tools';
import { saveLogToDesktop } from '../../../../shared/page_logger';
import { useAppSelector } from '../../../../store/hooks';
import { useMessagePropsByMessageId } from '../../../../store/messages/hooks';
import {
  getMostRecentOutgoingMessageId,
  getMostRecentOutgoingReadMessageId,
} from '../../../../store/messages/list';
import type { MessagePropsWithContext } from '../../../../store/messages/props';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { useIsDetailMessageView } from '../../../common/contexts';
import { ExpireTimer } from '../../../common/ExpireTimer';
import styles from './item.module.css';

/** Shows the remaining time of a disappearing message, or that sending has failed. */
export function MessageStatus({ messageId }: { messageId: string }) {
  const message = useMessagePropsByMessageId(messageId);
  const isDetailView = useIsDetailMessageView();
  if (!message || isDetailView) return null;
  const { isControlMessage, propsForMessage: props } = message;
  if (isControlMessage || props.isDeleted) return null;
  if (props.direction === 'outgoing' && props.status === 'error') return <MessageStatusError />;
  // Both values are needed. A message with a duration but no expiry time yet has a timer that
  // isn't running, and shows nothing.
  const isDisappearing = props.expirationDurationMs && props.expirationTimestamp;
  return isDisappearing ? <MessageStatusExpiring message={message} /> : null;
}

function MessageStatusExpiring({ message }: { message: MessagePropsWithContext }) {
  const { id, direction, status, isUnread, ...props } = message.propsForMessage;
  // Both selectors return a boolean instead of the newest id, so a new message causes a render
  // only where the answer changes.
  const isNewestSent = useAppSelector(state => getMostRecentOutgoingMessageId(state) === id);
  const isNewestRead = useAppSelector(state => getMostRecentOutgoingReadMessageId(state) === id);
  const isIncoming = direction === 'incoming';
  const isRead = isIncoming ? !isUnread : status === 'read' && isNewestRead;
  // Suppose three outgoing messages have the states read, read and sent, from old to new. The
  // first shows nothing, the second "read" and the third "sent".
  if (!isRead && !(status === 'sent' && isNewestSent)) return null;
  const isIndented = !isIncoming || message.propsForMessage.conversationType !== 'private';
  return (
    <div className={isIncoming ? styles.statusOfTheirs : styles.status} data-indented={isIndented}>
      {tr(isRead ? 'read' : 'disappearingMessagesSent')}
      <ExpireTimer {...props} />
    </div>
  );
}

function MessageStatusError() {
  return (
    <button type="button" className={styles.failed} onClick={saveLogToDesktop}>
      {tr('messageStatusFailedToSend')}
      <LucideIcon unicode={LUCIDE_ICONS_UNICODE.TRIANGLE_ALERT} iconSize="small" />
    </button>
  );
}
