/**
 * Actions on groups that take several steps. Each is stored before its first step. If the application ends
 * before the last one, the next start finishes the action.
 */
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { type JobInput, type JobRecord, makeJobRecord, PersistedJob, RunJobResult } from './job';
import { runners } from './runner';

interface Creation {
  kind: 'create';
  groupName: string;
  /** All members, including ourselves. */
  members: PubkeyType[];
  inviteAsAdmin: boolean;
  /** The time of the notice about the group's creation, in milliseconds. */
  changedAt: number;
  /** Set once our configuration lists the group. If the group is missing there later, it was deleted. */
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

/** Stores how far the work has come, for continuing it after a restart. Replaces what was stored before. */
type SaveWork<Work> = (work: Work) => Promise<void>;

type GroupWork = Creation | Addition | Leaving;

/**
 * The functions that finish interrupted actions. They throw if that fails. On the last try, they also clean
 * up or show the error.
 */
export interface GroupWorkFinishers {
  create(work: Creation, isLastTry: boolean, save: SaveWork<Creation>): Promise<void>;
  add(work: Addition): Promise<void>;
  leave(work: Leaving, isLastTry: boolean): Promise<void>;
}

let finishers: GroupWorkFinishers | undefined;

/** Injects the functions that finish interrupted actions on groups. Importing them would be circular. */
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
      log.warn(`GroupWorkJob: could not finish "${work.kind}":`, error);
      return RunJobResult.RetryJobIfPossible;
    }
  }
}

/**
 * Runs `steps`. Stores `work` until they have finished, so that the next start can finish them if the
 * application ends before.
 */
export function guardGroupWork<Work extends GroupWork, T>(
  work: Work,
  steps: (save: SaveWork<Work>) => Promise<T>,
): Promise<T> {
  const job = new GroupWorkJob({ work });
  return runners.groupWorkRunner.guard(job, () => steps(saveWork(job.persistedData.identifier)));
}

const saveWork = (identifier: string) => (work: GroupWork) =>
  runners.groupWorkRunner.changeJob(identifier, { work });

/** Returns the groups that the user was leaving when the application ended. */
export function getGroupsBeingLeft(): Set<string> {
  const jobs = runners.groupWorkRunner.getScheduledJobs() as Array<JobRecord & { work: GroupWork }>;
  const isLeaving = (work: GroupWork): work is Leaving =>
    work.kind === 'leave' || work.kind === 'destroy';
  return new Set(jobs.flatMap(({ work }) => (isLeaving(work) ? work.groupPk : [])));
}
