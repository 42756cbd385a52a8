/**
 * What somebody has begun to do with a group: it is stored before its first step, and if the application ends
 * before the last one, the next start finishes it.
 */
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { type JobInput, type JobRecord, makeJobRecord, PersistedJob, RunJobResult } from './job';
import { runners } from './runner';

interface Creation {
  kind: 'create';
  groupName: string;
  /** with us */
  members: PubkeyType[];
  inviteAsAdmin: boolean;
  /** the time of its notice, in milliseconds */
  changedAt: number;
  /** once our configuration lists the group: if it no longer does, somebody has deleted it */
  groupPk?: GroupPubkeyType;
}

interface Addition {
  kind: 'add';
  groupPk: GroupPubkeyType;
  withHistory: PubkeyType[];
  withoutHistory: PubkeyType[];
  changedAt: number;
}

interface Leaving {
  kind: 'leave' | 'destroy';
  groupPk: GroupPubkeyType;
}

/** Replaces the stored work. */
type SaveWork<Work> = (work: Work) => Promise<void>;

export type GroupWork = Creation | Addition | Leaving;

/** They throw if it could not be done yet. After the last try, what remains is taken back. */
export interface GroupWorkFinishers {
  create(work: Creation, isLastTry: boolean, save: SaveWork<Creation>): Promise<void>;
  add(work: Addition): Promise<void>;
  leave(work: Leaving, isLastTry: boolean): Promise<void>;
}

let finishers: GroupWorkFinishers | undefined;

/** Those functions store such jobs themselves, so this file can't import them. */
export function setGroupWorkFinishers(all: GroupWorkFinishers): void {
  finishers = all;
}

export class GroupWorkJob extends PersistedJob<JobRecord & { work: GroupWork }> {
  constructor({ work, ...input }: JobInput & { work: GroupWork }) {
    const constants = {
      jobType: 'GroupWorkJobType',
      delayBetweenRetries: 10 * DURATION.SECONDS,
      maxAttempts: 6,
    };
    super(makeJobRecord(input, { work }, constants));
  }

  addJobCheck = () => null;
  getJobTimeoutMs = () => DURATION.MINUTES;

  protected async run(): Promise<RunJobResult> {
    const { work, currentRetry, maxAttempts, identifier } = this.persistedData;
    const isLastTry = currentRetry >= maxAttempts - 1;
    try {
      if (work.kind === 'create') {
        await finishers?.create(work, isLastTry, saveWork(identifier));
      } else if (work.kind === 'add') await finishers?.add(work);
      else await finishers?.leave(work, isLastTry);
      return RunJobResult.Success;
    } catch (error) {
      log.warn(`GroupWorkJob: "${work.kind}" was not finished:`, error);
      return RunJobResult.RetryJobIfPossible;
    }
  }
}

/** Does the steps and keeps them stored meanwhile. */
export function guardGroupWork<Work extends GroupWork, T>(
  work: Work,
  steps: (save: SaveWork<Work>) => Promise<T>,
): Promise<T> {
  const job = new GroupWorkJob({ work });
  return runners.groupWorkRunner.guard(job, () => steps(saveWork(job.persistedData.identifier)));
}

const saveWork = (identifier: string) => (work: GroupWork) =>
  runners.groupWorkRunner.changeJob(identifier, { work });

/** The groups that somebody was leaving when the last run ended. */
export function getGroupsBeingLeft(): Set<string> {
  const jobs = runners.groupWorkRunner.getScheduledJobs() as Array<JobRecord & { work: GroupWork }>;
  const isLeaving = (work: GroupWork): work is Leaving =>
    work.kind === 'leave' || work.kind === 'destroy';
  return new Set(jobs.flatMap(({ work }) => (isLeaving(work) ? work.groupPk : [])));
}
