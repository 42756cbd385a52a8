import { UserUtils } from '../../identity/user';
import { AttachmentDownloads } from '../../messaging/attachments/download_queue';
import { loadGroupDumpsAndCleanup } from '../../messaging/config_sync/group_objects';
import { applyWhatWasMerged } from '../../messaging/config_sync/merge';
import { writeMissedEdits } from '../../messaging/config_sync/missed_edits';
import { loadMetaDumpsFromDB } from '../../messaging/groups/loaded_groups';
import { AvatarMigrate } from '../../messaging/jobs/avatar_migration';
import { AvatarReupload } from '../../messaging/jobs/avatar_renewal';
import { startGroupJobRunners, startJobRunners } from '../../messaging/jobs/start_runners';
import { UserSync } from '../../messaging/jobs/user_sync';
import { startSwarmPolling } from '../../messaging/receiving/polling/poll_cycle';
import { runUnsupportedMessageMaintenance } from '../../messaging/receiving/unsupported/replay';
import { MessageQueue } from '../../messaging/sending/queue/message_queue';
import { SnodePool } from '../../network/nodes/snode_pool';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';

/** Until then, whatever the user does first has the network for itself. */
const RESEND_DELAY = 3 * DURATION.SECONDS;
const MAINTENANCE_DELAY = 10 * DURATION.SECONDS;
const FIRST_PUSH_DELAY = 20 * DURATION.SECONDS;
const AVATAR_MIGRATION_DELAY = DURATION.MINUTES;

/** What goes on behind the window, as long as that is open. */
export async function startBackgroundWork(): Promise<void> {
  setTimeout(() => MessageQueue.use().processAllPending(), RESEND_DELAY);
  setTimeout(runUnsupportedMessageMaintenance, MAINTENANCE_DELAY);
  setInterval(runUnsupportedMessageMaintenance, DURATION.HOURS);
  setTimeout(queueFirstPush, FIRST_PUSH_DELAY);
  setTimeout(AvatarMigrate.scheduleAllAvatarMigrateJobs, AVATAR_MIGRATION_DELAY);
  await goOnWhereTheLastRunEnded();
  await AvatarReupload.addAvatarReuploadJob();
  await AttachmentDownloads.start();
  await SnodePool.getFreshSwarmFor(UserUtils.getOurPubKeyStrFromCache());
  await startSwarmPolling();
  const { handleTriggeredCTAs } = await import(
    '../../screens/actions/call_to_action/call_to_action'
  );
  await handleTriggeredCTAs();
}

/** Before anything new comes from the network. */
export async function goOnWhereTheLastRunEnded(): Promise<void> {
  await startJobRunners();
  await loadMetaDumpsFromDB(await loadGroupDumpsAndCleanup());
  startGroupJobRunners();
  await writeMissedEdits();
  await applyWhatWasMerged();
}

/** The others follow by themselves. */
function queueFirstPush(): void {
  UserSync.queueNewJobIfNeeded().catch(error => {
    log.warn('the first push of our configuration was not queued:', error);
  });
}
