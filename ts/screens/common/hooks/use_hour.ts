import { useEffect, useState } from 'react';
import { DURATION } from '../../../util/constants';

/** Of the day, from 0 to 23, as long as the screen is open. */
export function useHour(): number {
  const [hour, setHour] = useState(() => new Date().getHours());
  useEffect(() => {
    const timer = setInterval(() => setHour(new Date().getHours()), DURATION.MINUTES);
    return () => clearInterval(timer);
  }, []);
  return hour;
}
