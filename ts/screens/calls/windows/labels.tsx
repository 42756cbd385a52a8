/** The state of the call: ringing, connecting or its duration. */
import { useEffect, useState } from 'react';
import { tr } from '../../../localization/locale_tools';
import { CallManager } from '../../../messaging/calls/call_manager';
import {
  getCallWithFocusedConvoIsOffering,
  getCallWithFocusedConvosIsConnected,
  getCallWithFocusedConvosIsConnecting,
} from '../../../store/calls/selectors';
import { useAppSelector } from '../../../store/hooks';
import { useFormattedDuration } from '../../common/hooks/use_formatted_duration';
import styles from './windows.module.css';

const DOTS = '...';
const DOT_TIME = 1000;
/**
 * The pause between two updates of the call's duration, in milliseconds. It is short, because the duration
 * only appears with the first update.
 */
const CLOCK_PERIOD = 100;

export function StatusPill() {
  return (
    <div className={styles.status} role="status">
      <RingingLabel />
      <ConnectingLabel />
      <DurationLabel />
    </div>
  );
}

function RingingLabel() {
  const isOffering = useAppSelector(getCallWithFocusedConvoIsOffering);
  return isOffering && <Dotted text={tr('callsRinging')} />;
}

function ConnectingLabel() {
  const isConnecting = useAppSelector(getCallWithFocusedConvosIsConnecting);
  const isReconnecting = useAppSelector(state => state.call.isReconnecting);
  const text = isReconnecting ? tr('callsReconnecting') : tr('callsConnecting');
  return isConnecting && <Dotted text={text} />;
}

function DurationLabel() {
  const isConnected = useAppSelector(getCallWithFocusedConvosIsConnected);
  const [seconds, setSeconds] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => {
      const duration = CallManager.getCurrentCallDuration();
      if (duration) setSeconds(duration);
    }, CLOCK_PERIOD);
    return () => clearInterval(timer);
  }, []);
  const time = useFormattedDuration(seconds);
  if (!isConnected || seconds === 0) return null;
  return (
    <span className={styles.duration} aria-live="off">
      <span className={styles.dot} />
      {time}
    </span>
  );
}

/**
 * Animates the dots at the end of a text such as "Ringing...". Dots that are hidden still take up space, so
 * that the text doesn't move.
 */
function Dotted({ text }: { text: string }) {
  const [step, setStep] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => setStep(last => (last + 1) % (DOTS.length + 1)), DOT_TIME);
    return () => clearInterval(timer);
  }, []);
  if (!text.endsWith(DOTS)) return text;
  return (
    <span>
      {text.slice(0, -DOTS.length)}
      <span aria-hidden>{DOTS.slice(0, step)}</span>
      <span aria-hidden style={{ visibility: 'hidden' }}>
        {DOTS.slice(step)}
      </span>
    </span>
  );
}
