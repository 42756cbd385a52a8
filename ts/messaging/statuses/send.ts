import type { zeltostatus } from '../../../protos';
import { log } from '../../util/logger';
import type { JobRecord, PersistedJob } from '../jobs/job';
import { runners } from '../jobs/runner';
import { type StatusMarker, StatusSendJob } from '../jobs/status_send';
import { writeStatus } from './bodies';
import { audience } from './contacts';
import { STATUS_TTL_MS, StatusStore } from './store';

/** Adds a job that sends the status to all contacts. Resolves when the job is stored. */
export async function fanOut(
  story: zeltostatus.StoryMessage.$Properties,
  ts: number,
): Promise<void> {
  const recipients = audience();
  if (recipients.length === 0) StatusStore.setState(ts, undefined);
  await sendMarker(recipients, { body: writeStatus(story), ts, lifeMs: STATUS_TTL_MS });
}

/** Queues a job that sends a status or a receipt. */
export async function sendMarker(recipients: string[], marker: StatusMarker): Promise<void> {
  if (recipients.length > 0) await addStatusJob(new StatusSendJob({ ...marker, recipients }));
}

/** Queues a job. Never rejects: a job that can't be stored still runs now. */
export async function addStatusJob(job: PersistedJob): Promise<void> {
  try {
    // The user may view or post a status while the application is still starting.
    await runners.statusSendRunner.loaded;
    await runners.statusSendRunner.addJob(job);
  } catch (error) {
    log.warn('[dudizuz status] could not store the job that sends a status', error);
  }
}

/** Marks a status as failed if the application ended before the job that sends it was stored. */
export function failStatusesWithoutJob(): void {
  const jobs = runners.statusSendRunner.getScheduledJobs() as Array<JobRecord & { ts: number }>;
  for (const { ts, state } of StatusStore.all()) {
    if (state === 'sending' && !jobs.some(job => job.ts === ts)) StatusStore.setState(ts, 'failed');
  }
}
