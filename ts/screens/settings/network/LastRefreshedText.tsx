import { useEffect } from 'react';
import { formatAbbreviatedExpireDoubleTimer } from '../../../localization/formats/expiration_timer';
import { useLastRefreshedTimestamp } from '../../../store/network/network_page';
import { Localizer } from '../../../ui/text/Localizer';
import { DURATION, DURATION_SECONDS } from '../../../util/constants';
import { useForceUpdate } from '../../common/hooks/use_force_update';
import styles from './network.module.css';

/** The formatter goes no further. */
const LONGEST = 4 * DURATION_SECONDS.WEEKS;

export function LastRefreshedText() {
  const forceUpdate = useForceUpdate();
  const timeRefreshed = Date.now() - useLastRefreshedTimestamp();
  useEffect(() => {
    const timer = setInterval(forceUpdate, DURATION.SECONDS);
    return () => clearInterval(timer);
  }, [forceUpdate]);
  return (
    <span className={styles.refreshed} data-testid="last-updated-timestamp">
      <Localizer token="updated" relative_time={formatTimeRefreshed({ timeRefreshed })} />
    </span>
  );
}

/** In its largest unit. */
export function formatTimeRefreshed({ timeRefreshed }: { timeRefreshed: number }): string {
  const seconds = Math.floor(timeRefreshed / DURATION.SECONDS);
  if (seconds <= 60) return '0m';
  return formatAbbreviatedExpireDoubleTimer(Math.min(seconds, LONGEST))[0];
}
