/*
 * Draws one entry of the call log and lets the user call back or open the conversation. The icon,
 * direction, media and name come from the entry, and the time text is worked out again from a
 * clock. The button that covers the row is an empty sibling of the content, because a button may
 * not contain other buttons. Both ways of calling go through `callBack`, so they start the same
 * kind of call.
 */
import { tell } from '../../../shared/events';
import type { CallLogEntry } from '../../../shared/sql_operations';
import { getCanCall } from '../../../store/calls/selectors';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import { useAppSelector } from '../../../store/hooks';
import type { ProductIconName } from '../../../ui/icons/product_icons';
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { VozovAduza } from '../../../ui/kit/Crown';
import { callRecipient } from '../../actions/call';
import { Avatar } from '../../common/avatar/Avatar';
import { listTime } from '../../common/chat_texts';
import { useClock } from '../../common/hooks/use_clock';
import { useIsElite } from '../../common/hooks/use_zeltoline';
import styles from './pane.module.css';

const RECEIVED = { icon: 'callReceived', name: 'Incoming' } as const;
/**
 * The string keys are the `type` values of log entries. Missed calls have an icon and a name of
 * their own, so they differ from other incoming ones.
 */
const DIRECTIONS: Record<string, { icon: ProductIconName; name: string }> = {
  'started-call': { icon: 'callMade', name: 'Outgoing' },
  'answered-a-call': RECEIVED,
  'missed-call': { icon: 'callMissed', name: 'Missed' },
};

/** A past call. A click anywhere calls back, except on the button that opens the chat. */
export function CallRow({ entry }: { entry: CallLogEntry }) {
  const { conversationId, type, media, at } = entry;
  const name = useConversationUsernameWithFallback(true, conversationId);
  const isElite = useIsElite(conversationId);
  // Disables only the round call button. A click on the row itself still reaches `callRecipient`.
  const canCall = useAppSelector(getCanCall);
  const time = useClock(now => listTime(at, now));
  const isMissed = type === 'missed-call';
  const isVideo = media === 'video';
  const icon = isVideo ? 'videocam' : 'call';
  // A type that is not in the table gives undefined here, and the fallback keeps `direction.icon`
  // from throwing. Such a call is shown as incoming.
  const direction = DIRECTIONS[type] ?? RECEIVED;
  // Repeats the medium of the logged call: `media` of 'video' passes true, anything else passes
  // false. The row's button lets through a click `detail` of 0 (pressed with a key) or 1.
  const callBack = () => callRecipient(conversationId, isVideo);
  return (
    <div className={styles.row} data-missed={isMissed}>
      <button
        type="button"
        className={styles.whole}
        aria-label={`Call ${name} back`}
        aria-description={`${direction.name}, ${time}`}
        // The second half of a double click would only say that the call has begun.
        onClick={({ detail }) => detail < 2 && callBack()}
      />
      <span className={styles.direction}>
        <ZeltoIcon icon={direction.icon} size={19} />
      </span>
      <Avatar pubkey={conversationId} size={42} />
      <div className={styles.texts}>
        <div className={styles.nameLine}>
          <span className={styles.name} dir="auto">
            {name}
          </span>
          {isElite && <VozovAduza compact />}
        </div>
        <div className={styles.media}>
          <ZeltoIcon icon={icon} size={12} />
          {isVideo ? 'Video' : 'Voice'}
        </div>
      </div>
      <span className={styles.time}>{time}</span>
      <button
        type="button"
        className={`${styles.round} ${styles.callBack}`}
        aria-label="Call"
        title="Call"
        disabled={!canCall}
        onClick={callBack}
      >
        <ZeltoIcon icon={icon} size={20} />
      </button>
      <button
        type="button"
        className={styles.round}
        aria-label="Details"
        title="Details"
        onClick={() => tell('conversationToOpen', { conversationId })}
      >
        <ZeltoIcon icon="info" size={20} />
      </button>
    </div>
  );
}
