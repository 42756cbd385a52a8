/*
 * Draws the card of a past call and starts a new call to the same conversation on a click, with
 * video if the past call had it. The call and its time are read from the store by message id, and
 * the side, label and icons are derived from them. Nothing is drawn without a call record, and a
 * click does nothing if no conversation is selected.
 */
import { useSelectedConversationKey } from '../../../../store/conversations/selected';
import { useMessageTimestamp } from '../../../../store/messages/hooks';
import { useMessageCallNotification } from '../../../../store/messages/notice_hooks';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import { callRecipient } from '../../../actions/call';
import { clock } from '../../../common/chat_texts';
import { useTimeZone } from '../../../common/hooks/use_clock';
import { BubbleTail } from '../bubble/BubbleTail';
import styles from './call_notice.module.css';

/** A past call, on the same side as the messages of the caller. A click calls back. */
export function CallNotification({ messageId }: { messageId: string }) {
  const conversationId = useSelectedConversationKey();
  const call = useMessageCallNotification(messageId);
  const time = useMessageTimestamp(messageId);
  // The result is not used here. Keep the call above the early return, as hooks must run in the
  // same order on each render.
  useTimeZone();
  if (!call) return null;
  // Only a call that we started goes on our side. A missed call is one from the other side, like a
  // received one.
  const isMine = call.notificationType === 'started-call';
  const isMissed = call.notificationType === 'missed-call';
  const isVideo = call.media === 'video';
  const kind = isVideo ? 'video call' : 'voice call';
  // `replace` with a string changes only the first match, so 'voice call' becomes 'Voice call'.
  // After "Missed" the kind stays in lower case, as in "Missed video call".
  const label = isMissed ? `Missed ${kind}` : kind.replace('v', 'V');
  // Missed is tested first. What is neither missed nor started by us counts as received.
  const direction = isMissed ? 'callMissed' : isMine ? 'callMade' : 'callReceived';
  return (
    <div className={isMine ? styles.ourRow : styles.theirRow}>
      <button
        type="button"
        className={`zl-call-card ${isMine ? styles.mine : styles.theirs}`}
        data-missed={isMissed}
        aria-label={`${label}. Call back`}
        onClick={() => conversationId && callRecipient(conversationId, isVideo)}
      >
        <BubbleTail mine={isMine} />
        <span className={styles.chip}>
          <ZeltoIcon icon={isVideo ? 'videocam' : 'call'} size={22} />
        </span>
        <span className={styles.texts}>
          <span className={styles.label}>{label}</span>
          <span className={styles.details}>
            <ZeltoIcon icon={direction} size={14} />
            {time ? clock(time) : null}
          </span>
        </span>
        <span className={styles.callBack}>
          <ZeltoIcon icon={isVideo ? 'videocam' : 'call'} size={21} />
        </span>
      </button>
    </div>
  );
}
