/*
 * Turns a duration and an end time into an icon and refreshes it with an interval timer. The outer
 * component filters out missing values, so that the inner one can call its hooks unconditionally.
 */
import { useEffect, useState } from 'react';
import { readExpiryClock } from '../../messaging/disappearing/expiry_clock';
import { VessaIcon } from '../../ui/icons/VessaIcon';
import { getIncrement, getTimerBucketIcon } from './countdown';

interface ExpireTimerProps {
  expirationDurationMs?: number;
  expirationTimestamp?: number;
}

/** An icon that shows the remaining time of a disappearing message. */
export function ExpireTimer({ expirationDurationMs, expirationTimestamp }: ExpireTimerProps) {
  // Zero counts as missing too.
  if (!expirationDurationMs || !expirationTimestamp) return null;
  return <Countdown length={expirationDurationMs} end={expirationTimestamp} />;
}

function Countdown({ length, end }: { length: number; end: number }) {
  const [icon, setIcon] = useState(() => getTimerBucketIcon(end, length, readExpiryClock()));
  useEffect(() => {
    const update = () => setIcon(getTimerBucketIcon(end, length, readExpiryClock()));
    // Needed when the props change: the state would otherwise keep the icon of the old times until
    // the first tick.
    update();
    const timer = setInterval(update, getIncrement(length));
    return () => clearInterval(timer);
  }, [end, length]);
  return <VessaIcon iconType={icon} iconSize="small" iconColor="var(--text-secondary-color)" />;
}
