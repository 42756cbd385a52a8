/*
 * Shows how long ago the network data was refreshed. The passing of time changes no state, so an
 * interval forces a render every second, and each render computes the age anew from the clock. The
 * interval is cleared on unmount.
 */
import { useEffect } from 'react';
import { useLastRefreshedTimestamp } from '../../../store/network/network_page';
import { Localizer } from '../../../ui/text/Localizer';
import { DURATION } from '../../../util/constants';
import { useForceUpdate } from '../../common/hooks/use_force_update';
import { formatTimeRefreshed } from './figures';
import styles from './network.module.css';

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
