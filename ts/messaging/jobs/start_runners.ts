import { FetchMsgExpirySwarm, UpdateMsgExpirySwarm } from './message_expiry';
import { type JobClasses, type PersistedJobRunner, runners } from './runner';

/** By the type that stored jobs name: a job whose class is not here is dropped. */
const JOB_CLASSES: JobClasses = {
  UpdateMsgExpirySwarmJobType: UpdateMsgExpirySwarm.UpdateMsgExpirySwarmJob,
  FetchMsgExpirySwarmJobType: FetchMsgExpirySwarm.FetchMsgExpirySwarmJob,
};

const { groupSyncRunner, groupInviteJobRunner, groupPendingRemovalJobRunner } = runners;
const GROUP_RUNNERS = [groupSyncRunner, groupInviteJobRunner, groupPendingRemovalJobRunner];

/** Once the conversations are loaded. */
export async function startJobRunners(): Promise<void> {
  await start(Object.values(runners).filter(runner => !GROUP_RUNNERS.includes(runner)));
}

/** Once the groups' objects are loaded: without them, jobs that waited through a restart would fail. */
export async function startGroupJobRunners(): Promise<void> {
  await start(GROUP_RUNNERS);
}

async function start(stopped: PersistedJobRunner[]): Promise<void> {
  for (const runner of stopped) {
    await runner.loadJobsFromDb(JOB_CLASSES);
    runner.startProcessing();
  }
}
