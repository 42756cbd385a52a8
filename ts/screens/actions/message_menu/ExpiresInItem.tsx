/*
 * Renders the remaining lifetime of a message, worked out afresh on each render from its end time
 * and the expiry clock. The interval therefore stores no time; it only forces a render every half
 * second while an hour or less remains. Once the end has passed, the next render hides the text
 * and stops the interval.
 */
import { useEffect, useState } from 'react';
import { formatAbbreviatedExpireDoubleTimer } from '../../../localization/formats/expiration_timer';
import { tr } from '../../../localization/locale_tools';
import { readExpiryClock } from '../../../messaging/disappearing/expiry_clock';
import {
  useMessageExpirationDurationMs,
  useMessageExpirationTimestamp,
} from '../../../store/messages/hooks';
import { DURATION } from '../../../util/constants';

const REFRESH = DURATION.SECONDS / 2;
const LONGEST = 4 * DURATION.WEEKS;

/** Shows the time until a disappearing message is deleted. In the last hour it counts down. */
export function ExpiresInItem({ messageId }: { messageId: string }) {
  const length = useMessageExpirationDurationMs(messageId);
  const end = useMessageExpirationTimestamp(messageId);
  const [, redraw] = useState(0);
  const left = (end ?? 0) - readExpiryClock();
  const isShown = Boolean(length && end) && left >= 0;
  const isRunning = isShown && left > 0 && left <= DURATION.HOURS;
  useEffect(() => {
    if (!isRunning) return;
    const timer = setInterval(() => redraw(count => count + 1), REFRESH);
    return () => clearInterval(timer);
  }, [isRunning]);
  if (!isShown) return null;
  return (
    <span style={{ display: 'block', fontSize: 'var(--font-size-xs)' }}>
      {formatTimeLeft(left)}
    </span>
  );
}

function formatTimeLeft(timeLeftMs: number): string {
  // Rounds down to whole seconds after capping at four weeks: 61,900 ms becomes 61, while 999 ms
  // becomes 0 and takes the shortcut below.
  const seconds = Math.floor(Math.min(timeLeftMs, LONGEST) / DURATION.SECONDS);
  if (seconds <= 0) return '0s';
  const [time_large, time_small] = formatAbbreviatedExpireDoubleTimer(seconds);
  return time_small
    ? tr('disappearingMessagesCountdownBigSmallMobile', { time_large, time_small })
    : tr('disappearingMessagesCountdownBigMobile', { time_large });
}
