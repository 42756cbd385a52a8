import { finishAddition } from '../groups/change_members';
import { finishCreation } from '../groups/create_group';
import { finishLeaving } from '../groups/leave_group';
import { AvatarDownload } from './avatar_download';
import { AvatarMigrate } from './avatar_migration';
import { AvatarReupload } from './avatar_renewal';
import { GroupInvite } from './group_invite';
import { GroupPendingRemovals } from './group_removals';
import { GroupSync } from './group_sync';
import { GroupWorkJob, setGroupWorkFinishers } from './group_work';
import { FetchMsgExpirySwarm, UpdateMsgExpirySwarm } from './message_expiry';
import { type JobClasses, runners } from './runner';
import { StatusSendJob } from './status_send';
import { UserSync } from './user_sync';

/** By the type that stored jobs name: a job whose class is not here is dropped. */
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
  StatusSendJobType: StatusSendJob,
};

export const GROUP_RUNNERS = [
  runners.groupSyncRunner,
  runners.groupWorkRunner,
  runners.groupInviteJobRunner,
  runners.groupPendingRemovalJobRunner,
];

/** Once the conversations are loaded. From here on, every runner takes new jobs. */
export async function startJobRunners(): Promise<void> {
  setGroupWorkFinishers({ create: finishCreation, add: finishAddition, leave: finishLeaving });
  for (const runner of Object.values(runners)) {
    await runner.loadJobsFromDb(JOB_CLASSES);
    if (!GROUP_RUNNERS.includes(runner)) runner.startProcessing();
  }
}

/** Once the groups' objects are loaded: without them, jobs that waited through a restart would fail. */
export function startGroupJobRunners(): void {
  for (const runner of GROUP_RUNNERS) runner.startProcessing();
}
