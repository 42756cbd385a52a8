/*
 * Passes the store's global unread count to the main process and draws nothing.
 */
import throttle from 'lodash/throttle.js';
import { useEffect } from 'react';
import { getMainProcess } from '../../shared/main_process';
import { useGlobalUnreadMessageCount } from '../../store/conversations/list';
import { DURATION } from '../../util/constants';

/**
 * Lodash sends the first count at once and the latest one when the two seconds end, so a burst
 * ends with the right number.
 */
const tellDesktop = throttle(
  (count: number) => getMainProcess().notify('update-badge-count', count),
  2 * DURATION.SECONDS,
);

/** Shows the number of unread messages on the application's icon. */
export function BadgeCount() {
  const count = useGlobalUnreadMessageCount();
  useEffect(() => {
    tellDesktop(count);
  }, [count]);
  return null;
}
