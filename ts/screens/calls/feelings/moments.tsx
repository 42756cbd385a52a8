/** Shows hearts when a call connects, and a few words after 5, 15, 30 and 60 minutes. */
import { type RefObject, useEffect, useRef, useState } from 'react';
import { emitFrom } from '../../../ui/feelings/motion/floating_emoji';
import { DURATION } from '../../../util/constants';
import styles from './feelings.module.css';

const HEARTS = ['💙', '✨', '💙'];
const HEART_DELAY = 90;

const MILESTONES = [
  { minutes: 5, text: '5 minutes together ✨' },
  { minutes: 15, text: '15 minutes — good talk 💬' },
  { minutes: 30, text: 'Half an hour together 🥰' },
  { minutes: 60, text: 'A whole hour! 🏆' },
];
const CHIP_TIME = 4200;

/** Sends up hearts when the call connects, but not when the view of a connected call is opened again. */
export function useConnectedHearts(connected: boolean, anchor: RefObject<Element | null>): void {
  const wasConnected = useRef(connected);
  useEffect(() => {
    const isNew = connected && !wasConnected.current;
    wasConnected.current = connected;
    if (!isNew) return undefined;
    // The hearts leave after 0, 90 and 180 ms. The anchor is read only when each timer fires, so
    // it may be mounted later than this effect runs.
    const timers = HEARTS.map((heart, index) =>
      setTimeout(() => emitFrom(anchor.current, [heart]), index * HEART_DELAY),
    );
    return () => timers.forEach(clearTimeout);
  }, [connected, anchor]);
}

/**
 * `connectedAtMs` must come from the clock of `performance.now()`, not from `Date.now()`, as the
 * two are subtracted.
 */
export function CallMilestones({ connectedAtMs }: { connectedAtMs?: number }) {
  const [text, setText] = useState<string>();
  useEffect(() => {
    if (connectedAtMs === undefined) return undefined;
    let end: ReturnType<typeof setTimeout> | undefined;
    const show = (milestone: string) => {
      setText(milestone);
      // Without this, the timer of an earlier text could hide the new one too soon.
      clearTimeout(end);
      end = setTimeout(() => setText(undefined), CHIP_TIME);
    };
    const timers = MILESTONES.flatMap(milestone => {
      // What is left until the milestone; negative if it has passed. If the view opens after 5.5
      // minutes, the first wait is -30 seconds and its text appears at once. After 7 minutes it is
      // -2 minutes and the text is skipped, so old milestones don't pile up.
      const wait = connectedAtMs + milestone.minutes * DURATION.MINUTES - performance.now();
      if (wait < -DURATION.MINUTES) return [];
      return [setTimeout(() => show(milestone.text), Math.max(0, wait))];
    });
    return () => {
      timers.forEach(clearTimeout);
      clearTimeout(end);
      setText(undefined);
    };
  }, [connectedAtMs]);
  return text === undefined ? null : (
    <div key={text} className={styles.milestone} role="status">
      {text}
    </div>
  );
}
