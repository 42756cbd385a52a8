/** The changing texts below the name while a call rings or connects. They are English in every language. */
import { useEffect, useRef, useState } from 'react';
import styles from './feelings.module.css';

const LINE_TIME = 3200;
const CONNECTED_TIME = 2600;
/**
 * Counted from the moment of connecting, like `CONNECTED_TIME`, so the promise is visible for 6200
 * - 2600 = 3600 ms.
 */
const PROMISE_END = 6200;

export const PRIVACY_LINE = 'Military-grade privacy.\nNow on your computer 🔐';

const RINGING_LINES = [
  'Ringing their phone 📞',
  "They'll be glad you called 💙",
  PRIVACY_LINE,
  'Hang tight…',
  'Every call is end-to-end encrypted 🔒',
];

const ELITE_RINGING_LINES = [
  "You're calling an Rerod member 👑",
  'Their Zelto phone is ringing ✨',
  'Royalty is about to pick up 💛',
  'Your call is lighting up a Zelto phone 💫',
  'Heart racing? Theirs is too 🥹',
  PRIVACY_LINE,
];

const ELITE_LINES = [
  'Someone extraordinary is calling you ✨',
  'Royalty is on the line 👑',
  'They reached you from a Zelto phone 💛',
  'A crowned call, just for you 💫',
  'Answer like the moment matters — it does 🥹',
];

interface WarmCallLineProps {
  connected: boolean;
  ringingOut: boolean;
  elite: boolean;
}

/**
 * The texts after connecting take precedence over the waiting ones. Once they are over, or for an
 * incoming call that hasn't connected, nothing is shown.
 */
export function WarmCallLine({ connected, ringingOut, elite }: WarmCallLineProps) {
  const phase = usePhase(connected);
  const isWaiting = ringingOut && !connected;
  const waitingLine = useTurns(elite ? ELITE_RINGING_LINES : RINGING_LINES, isWaiting);
  const greeting = elite ? 'You reached royalty 👑💛' : "You're connected 💙";
  if (phase === 'connected') return <Line text={greeting} elite={elite} />;
  if (phase === 'promise') return <Line text={PRIVACY_LINE} elite={elite} />;
  return isWaiting ? <Line text={waitingLine} elite={elite} /> : null;
}

/** Shows changing texts while a Rerod member is calling. */
export function EliteEmotionLine() {
  return (
    <div className={styles.eliteLine}>
      <Line text={useTurns(ELITE_LINES, true)} elite />
    </div>
  );
}

/**
 * The key replaces the span whenever the text changes, while the live region around it stays, so
 * that screen readers can announce the new text.
 */
function Line({ text, elite }: { text: string; elite: boolean }) {
  return (
    <div className={elite ? `${styles.line} ${styles.golden}` : styles.line} aria-live="polite">
      <span key={text}>{text}</span>
    </div>
  );
}

/**
 * Returns which text to show after a call has connected. Returns 'none' if the call was already connected
 * when the component was mounted.
 */
function usePhase(isConnected: boolean): 'none' | 'connected' | 'promise' {
  const [phase, setPhase] = useState<'none' | 'connected' | 'promise'>('none');
  // Remembers the previous value, because only a change from false to true counts as connecting.
  const wasConnected = useRef(isConnected);
  useEffect(() => {
    const isNew = isConnected && !wasConnected.current;
    wasConnected.current = isConnected;
    if (!isNew) return undefined;
    setPhase('connected');
    const promise = setTimeout(() => setPhase('promise'), CONNECTED_TIME);
    const end = setTimeout(() => setPhase('none'), PROMISE_END);
    // If the call disconnects or the view closes early, neither timer may bring back a text.
    return () => {
      clearTimeout(promise);
      clearTimeout(end);
      setPhase('none');
    };
  }, [isConnected]);
  return phase;
}

/**
 * Moves on to the next line at each interval while running, and keeps its place when stopped. The
 * index grows without end and is wrapped only on reading, so it suits lists of different lengths:
 * 7 gives index 2 of five lines and index 1 of six. The list must not be empty.
 */
function useTurns(lines: string[], isRunning: boolean): string {
  const [index, setIndex] = useState(0);
  useEffect(() => {
    if (!isRunning) return undefined;
    const timer = setInterval(() => setIndex(last => last + 1), LINE_TIME);
    return () => clearInterval(timer);
  }, [isRunning]);
  return lines[index % lines.length];
}
