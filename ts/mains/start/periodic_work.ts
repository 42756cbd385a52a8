/** Repeated background work while the window is open. */
import { UserUtils } from '../../identity/user';
import { DecryptedAttachmentsManager } from '../../messaging/attachments/decrypted_attachments_manager';
import { AvatarReupload } from '../../messaging/jobs/avatar_renewal';
import { UserSync } from '../../messaging/jobs/user_sync';
import {
  fetchLatestRelease,
  fetchLatestReleaseFromFileServerIfEnabled,
} from '../../network/fetch_latest_release';
import { SnodePool } from '../../network/nodes/snode_pool';
import { DURATION } from '../../util/constants';
import { getFeatureFlag } from '../../util/feature_flags';
import { attempt } from './attempt';

const { SECONDS, MINUTES, HOURS, DAYS } = DURATION;

/**
 * Call it only once: no timer is kept or cleared, so a second call would double all the work.
 */
export function startPeriodicWork(): void {
  repeat(2 * DAYS, 'push our configuration', UserSync.queueNewJobIfNeeded);
  repeat(HOURS, 'update the list of nodes', SnodePool.forceRefreshRandomSnodePool);
  // `repeat` first runs after a whole period, so without this the first update would come only
  // after an hour.
  setTimeout(
    () => attempt('update the list of nodes', SnodePool.forceRefreshRandomSnodePool),
    5 * MINUTES,
  );
  // Our key is read at each run, not when the timer is set.
  repeat(HOURS, 'look up our swarm', () =>
    SnodePool.getFreshSwarmFor(UserUtils.getOurPubKeyStrFromCache()),
  );
  repeat(DAYS, 'renew our picture on the server', AvatarReupload.addAvatarReuploadJob);
  // For debugging: if this flag is set, our picture is renewed every second.
  repeat(SECONDS, 'renew our picture on the server', () => {
    // The flag is read every second, so a change takes effect without a restart. Otherwise the run
    // does nothing.
    if (getFeatureFlag('fsTTL30s')) return AvatarReupload.addAvatarReuploadJob();
  });
  // The first look-up happens at once, because the timer below waits for a whole interval first.
  void attempt('look up the newest version', fetchLatestReleaseFromFileServerIfEnabled);
  repeat(
    fetchLatestRelease.fetchReleaseFromFileServerInterval,
    'look up the newest version',
    fetchLatestReleaseFromFileServerIfEnabled,
  );
  // The clean-up removes files that were unused for an hour, so start it after an hour.
  setTimeout(
    () =>
      repeat(
        HOURS,
        'remove unused decrypted files',
        DecryptedAttachmentsManager.cleanUpOldDecryptedMedias,
      ),
    HOURS,
  );
}

/**
 * Errors end in `attempt`, so one failed run does not stop later ones. The timer does not wait for
 * a run to finish: one that takes longer than `period` overlaps with the next.
 */
function repeat(period: number, what: string, run: () => unknown): void {
  setInterval(() => attempt(what, run), period);
}
