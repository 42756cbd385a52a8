/*
 * Shows a short farewell once the store holds a goodbye, and removes it after a fixed time or on a
 * click. Both ways call `onDone`, which clears the goodbye in the store and so unmounts the view.
 */
import { useEffect, useRef } from 'react';
import type { CallGoodbye as Goodbye } from '../../../shared/events';
import { closeGoodbye } from '../../../store/calls/slice';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import { useAppDispatch, useAppSelector } from '../../../store/hooks';
import { reduceMotion } from '../../../ui/feelings/motion/emotion_layer';
import { DURATION } from '../../../util/constants';
import styles from './feelings.module.css';

/** How long the goodbye is shown, in milliseconds. Includes the fade at the end. */
const SHOWN_FOR = 2650;

/** Shows a goodbye after each call, also when nobody picked up. */
export function CallGoodbyeHost() {
  const goodbye = useAppSelector(state => state.call.goodbye);
  const dispatch = useAppDispatch();
  if (!goodbye || reduceMotion()) return null;
  return <CallGoodbye {...goodbye} onDone={() => dispatch(closeGoodbye())} />;
}

export function CallGoodbye({ pubkey, togetherMs, onDone }: Goodbye & { onDone: () => void }) {
  const title = useConversationUsernameWithFallback(true, pubkey);
  // The host passes a new `onDone` at each render. The ref lets the timer call the latest one
  // without being restarted by it.
  const close = useRef(onDone);
  close.current = onDone;
  // biome-ignore lint/correctness/useExhaustiveDependencies: starts the time anew for each goodbye
  useEffect(() => {
    const timer = setTimeout(() => close.current(), SHOWN_FOR);
    return () => clearTimeout(timer);
  }, [pubkey, togetherMs]);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: it disappears automatically
    <div key={`${pubkey} ${togetherMs}`} role="status" className={styles.goodbye} onClick={onDone}>
      <div className={styles.goodbyeContent} dir="ltr">
        <div className={styles.hand}>👋</div>
        <h2>Call ended</h2>
        <p>{describe(title, togetherMs)}</p>
      </div>
    </div>
  );
}

/**
 * An undefined time means that the call never connected. This must be checked first, as the
 * comparison below needs a number.
 */
function describe(title: string, togetherMs: number | undefined): string {
  if (togetherMs === undefined) return `${title} couldn't pick up — try again soon 💙`;
  if (togetherMs < DURATION.MINUTES) return 'Short and sweet 💙';
  return `${formatTogether(togetherMs)} together with ${title} 💙`;
}

/**
 * Hours appear only if there are any, and the first part isn't padded: 65,000 ms gives "1:05", and
 * 3,725,000 ms gives "1:02:05".
 */
function formatTogether(ms: number): string {
  const seconds = Math.floor(ms / 1000);
  const hours = Math.floor(seconds / 3600);
  const minutes = Math.floor((seconds % 3600) / 60);
  const pad = (value: number) => String(value).padStart(2, '0');
  const rest = pad(seconds % 60);
  return hours > 0 ? `${hours}:${pad(minutes)}:${rest}` : `${minutes}:${rest}`;
}
