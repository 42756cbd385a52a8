import { useEffect, useState } from 'react';
import { readExpiryClock } from '../../messaging/disappearing/expiry_clock';
import type { VessaIconType } from '../../ui/icons/icon_table';
import { VessaIcon } from '../../ui/icons/VessaIcon';
import { DURATION } from '../../util/constants';

const STEPS = 12;
const MINUTES_A_STEP = 5;

interface ExpireTimerProps {
  expirationDurationMs?: number;
  expirationTimestamp?: number;
}

/** How much of a message's time is left, as a shrinking clock's face. */
export function ExpireTimer({ expirationDurationMs, expirationTimestamp }: ExpireTimerProps) {
  if (!expirationDurationMs || !expirationTimestamp) return null;
  return <Countdown length={expirationDurationMs} end={expirationTimestamp} />;
}

function Countdown({ length, end }: { length: number; end: number }) {
  const [icon, setIcon] = useState(() => getTimerBucketIcon(end, length, readExpiryClock()));
  useEffect(() => {
    const update = () => setIcon(getTimerBucketIcon(end, length, readExpiryClock()));
    update();
    const timer = setInterval(update, getIncrement(length));
    return () => clearInterval(timer);
  }, [end, length]);
  return <VessaIcon iconType={icon} iconSize="small" iconColor="var(--text-secondary-color)" />;
}

/** Once the time is over, the face is full again. */
export function getTimerBucketIcon(
  expiresAtMs: number,
  lengthMs: number,
  now: number,
): VessaIconType {
  const left = expiresAtMs - now;
  if (left < 0) return 'timer60';
  if (left > lengthMs) return 'timer00';
  const minutes = Math.round((left / lengthMs) * STEPS) * MINUTES_A_STEP;
  return `timer${String(minutes).padStart(2, '0')}` as VessaIconType;
}

/** How often the countdown has to be looked at, in milliseconds. */
export function getIncrement(lengthMs: number): number {
  if (lengthMs < 0) return DURATION.SECONDS;
  if (lengthMs <= DURATION.MINUTES) return DURATION.SECONDS / 2;
  return Math.ceil(lengthMs / STEPS);
}
