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

export function startPeriodicWork(): void {
  repeat(2 * DAYS, 'the push of our configuration', UserSync.queueNewJobIfNeeded);
  repeat(HOURS, 'the list of nodes', SnodePool.forceRefreshRandomSnodePool);
  setTimeout(
    () => attempt('the first list of nodes', SnodePool.forceRefreshRandomSnodePool),
    5 * MINUTES,
  );
  repeat(HOURS, 'our swarm', () =>
    SnodePool.getFreshSwarmFor(UserUtils.getOurPubKeyStrFromCache()),
  );
  repeat(DAYS, 'the renewal of our picture', AvatarReupload.addAvatarReuploadJob);
  // A debug flag renews it every few seconds.
  repeat(SECONDS, 'the renewal of our picture', () => {
    if (getFeatureFlag('fsTTL30s')) return AvatarReupload.addAvatarReuploadJob();
  });
  void attempt('the newest version', fetchLatestReleaseFromFileServerIfEnabled);
  repeat(
    fetchLatestRelease.fetchReleaseFromFileServerInterval,
    'the newest version',
    fetchLatestReleaseFromFileServerIfEnabled,
  );
  // Nothing is old enough before that.
  setTimeout(
    () => repeat(HOURS, 'decrypted files', DecryptedAttachmentsManager.cleanUpOldDecryptedMedias),
    HOURS,
  );
}

function repeat(period: number, what: string, run: () => unknown): void {
  setInterval(() => attempt(what, run), period);
}
