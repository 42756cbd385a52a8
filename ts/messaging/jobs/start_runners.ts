import { finishAddition } from '../groups/change_members';
import { finishCreation } from '../groups/create_group';
import { finishLeaving } from '../groups/leave_group';
import { AvatarDownload } from './avatar_download';
import { AvatarMigrate } from './avatar_migration';
import { AvatarReupload } from './avatar_renewal';
import { GroupInvite } from './group_invite';
import { GroupSync } from './group_sync';
import { GroupWorkJob, setGroupWorkFinishers } from './group_work';
import { FetchMsgExpirySwarm, UpdateMsgExpirySwarm } from './message_expiry';
import { GroupPendingRemovals } from './remove_members_and_renew_key';
import { type JobClasses, type PersistedJobRunner, runners } from './runner';
import { StatusPhotoJob } from './status_photo';
import { StatusSendJob } from './status_send';
import { UserSync } from './user_sync';

/** The class of each type of job. Stored jobs of other types are dropped. */
const JOB_CLASSES: JobClasses = {
  UserSyncJobType: UserSync.UserSyncJob,
  GroupSyncJobType: GroupSync.GroupSyncJob,
  GroupWorkJobType: GroupWorkJob,
  GroupInviteJobType: GroupInvite.GroupInviteJob,
  GroupPendingRemovalJobType: GroupPendingRemovals.GroupPendingRemovalsJob,
  UpdateMsgExpirySwarmJobType: UpdateMsgExpirySwarm.UpdateMsgExpirySwarmJob,
  FetchMsgExpirySwarmJobType: FetchMsgExpirySwarm.FetchMsgExpirySwarmJob,
  AvatarDownloadJobType: AvatarDownload.AvatarDownloadJob,
  AvatarReuploadJobType: AvatarReupload.AvatarReuploadJob,
  AvatarMigrateJobType: AvatarMigrate.AvatarMigrateJob,
  StatusPhotoJobType: StatusPhotoJob,
  StatusSendJobType: StatusSendJob,
};

export const GROUP_RUNNERS = [
  runners.groupSyncRunner,
  runners.groupWorkRunner,
  runners.groupInviteJobRunner,
  runners.groupPendingRemovalJobRunner,
];

/**
 * Loads the stored jobs, and starts those that don't need the groups. After that, all runners accept new
 * jobs. Call it once the conversations are loaded. If the user changes a group before `areGroupsLoaded` has
 * resolved, the change waits for it. Otherwise we could leave a group without telling its members, for example.
 *
 * Throws if some jobs can't be read, after it has started the others.
 */
export async function startJobRunners(areGroupsLoaded?: Promise<void>): Promise<void> {
  setGroupWorkFinishers({ create: finishCreation, add: finishAddition, leave: finishLeaving });
  await forEachRunner(Object.values(runners), async runner => {
    const needsGroups = GROUP_RUNNERS.includes(runner);
    await runner.loadJobsFromDb(JOB_CLASSES, needsGroups ? areGroupsLoaded : undefined);
    if (!needsGroups) runner.startProcessing();
  });
}

/**
 * Starts the jobs that need the groups. Call it once the configuration objects of the groups are loaded. Throws
 * if some jobs could not be read, after it has started the others.
 */
export async function startGroupJobRunners(): Promise<void> {
  await forEachRunner(GROUP_RUNNERS, async runner => runner.startProcessing());
}

/** Calls `start` for all runners, even if it fails for some of them. Then throws the first error. */
async function forEachRunner(
  all: PersistedJobRunner[],
  start: (runner: PersistedJobRunner) => Promise<void>,
): Promise<void> {
  const errors: unknown[] = [];
  for (const runner of all) await start(runner).catch(error => errors.push(error));
  if (errors.length > 0) throw errors[0];
}
