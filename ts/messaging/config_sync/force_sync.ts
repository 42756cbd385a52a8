/*
 * Queues an upload job and turns the next configurationPushed event, whichever job caused it, into
 * the result.
 */
import { listen } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { waitForTask } from '../../util/promise';
import { UserSync } from '../jobs/user_sync';

const LONGEST_WAIT = 20 * DURATION.SECONDS;

/** Uploads our configuration now. Resolves to false if no upload has finished within 20 s. */
export function forceSyncConfigurationNowIfNeeded(): Promise<boolean> {
  let stopListening = () => {};
  const pushed = waitForTask<boolean>(done => {
    stopListening = listen('configurationPushed', () => done(true));
  }, LONGEST_WAIT)
    .catch(() => false)
    .finally(() => stopListening());
  // Queue the job only after setting up the listener, so that a quick upload is not missed. If
  // queueing fails, the caller still waits for another upload or the timeout.
  UserSync.queueNewJobIfNeeded().catch(error => {
    log.warn('queueing an upload of our configuration failed:', error);
  });
  return pushed;
}
