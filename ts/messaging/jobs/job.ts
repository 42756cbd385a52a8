/** Work in the background that survives a restart: plain data, and a class that knows how to do it. */
import { log } from '../../util/logger';
import { uuidV4 } from '../../util/uuid';

/** How one try of a job has ended. */
export enum RunJobResult {
  Success = 1,
  /** Counts as a failure, and is tried again while attempts remain. */
  RetryJobIfPossible = 2,
  /** Trying again is useless. */
  PermanentFailure = 3,
}

/** What is stored of a job. Times are in milliseconds, by the local clock. */
export interface JobRecord {
  jobType: string;
  identifier: string;
  delayBetweenRetries: number;
  maxAttempts: number;
  nextAttemptTimestamp: number;
  /** failed tries so far */
  currentRetry: number;
}

/** What may be left out when a job is made, and a stored record may lack. */
export type JobInput = Partial<
  Pick<JobRecord, 'identifier' | 'maxAttempts' | 'nextAttemptTimestamp' | 'currentRetry'>
>;

export type AddJobCheck = 'skipAddSameJobPresent' | null;

export abstract class PersistedJob<Data extends JobRecord = JobRecord> {
  private runningPromise: Promise<RunJobResult> | null = null;

  constructor(readonly persistedData: Data) {
    const { maxAttempts, identifier, jobType, delayBetweenRetries, nextAttemptTimestamp } =
      persistedData;
    if (maxAttempts < 1) throw new Error('maxAttempts must be >= 1');
    if (!identifier) throw new Error('identifier must be not empty');
    if (!jobType) throw new Error('jobType must be not empty');
    if (delayBetweenRetries <= 0) throw new Error('delayBetweenRetries must be at least > 0');
    if (nextAttemptTimestamp <= 0) throw new Error('nextAttemptTimestamp must be set and > 0');
  }

  /** One try. An error that leaves it counts as a failure, too. */
  protected abstract run(): Promise<RunJobResult>;
  /** Refuses the job when the runner's waiting ones make it superfluous. */
  abstract addJobCheck(waiting: Data[]): AddJobCheck;
  abstract getJobTimeoutMs(): number;

  /** From a failed try, which is counted already, to the next one. */
  getPauseMs(): number {
    return this.persistedData.delayBetweenRetries;
  }

  /** From queueing or a failed try to the next one. Only a changed clock asks for more. */
  getLongestDelayMs(): number {
    return this.getPauseMs();
  }

  serializeJob(): Data {
    return { ...this.persistedData };
  }

  /** A try that is still under way is joined, never started twice. */
  runJob(): Promise<RunJobResult> {
    this.runningPromise ??= this.tryOnce().finally(() => {
      this.runningPromise = null;
    });
    return this.runningPromise;
  }

  /** Never fails. */
  async waitForCurrentTry(): Promise<void> {
    try {
      await this.runningPromise;
    } catch (error) {
      log.warn('waitForCurrentTry got an error: ', error);
    }
  }

  protected addJobCheckSameTypePresent(waiting: Data[]): AddJobCheck {
    const { jobType } = this.persistedData;
    return refuseIf(waiting.some(other => other.jobType === jobType));
  }

  protected addJobCheckSameTypeAndIdentifierPresent(waiting: Data[]): AddJobCheck {
    const { jobType, identifier } = this.persistedData;
    return refuseIf(
      waiting.some(other => other.jobType === jobType && other.identifier === identifier),
    );
  }

  /** For jobs about messages: refused when others already take care of each of them. */
  protected addJobCheckEveryMsgIdsAlreadyPresent(waiting: Data[]): AddJobCheck {
    if (waiting.length === 0) return null;
    const getIds = (record: Data) => {
      const { msgIds } = record as Data & { msgIds?: string[] };
      if (!msgIds) throw new Error(`${this.persistedData.jobType} does not have a msgIds field`);
      return msgIds;
    };
    const known = new Set(waiting.flatMap(getIds));
    return refuseIf(getIds(this.persistedData).every(id => known.has(id)));
  }

  private async tryOnce(): Promise<RunJobResult> {
    try {
      return await this.run();
    } catch (error) {
      log.warn('a job did not handle its own failure:', error);
      throw error;
    }
  }
}

interface JobConstants {
  jobType: string;
  delayBetweenRetries: number;
  maxAttempts: number;
  /** until the first try, where nobody says when that is */
  firstDelay?: number;
}

/** `own` are the fields of that type of job; the constants fill in what the input leaves out. */
export function makeJobRecord<Own extends object>(
  input: JobInput,
  own: Own,
  constants: JobConstants,
): JobRecord & Own {
  const { jobType, delayBetweenRetries, maxAttempts, firstDelay = 0 } = constants;
  return {
    jobType,
    identifier: input.identifier || uuidV4(),
    ...own,
    delayBetweenRetries,
    maxAttempts: input.maxAttempts ?? maxAttempts,
    nextAttemptTimestamp: input.nextAttemptTimestamp || Date.now() + firstDelay,
    currentRetry: input.currentRetry ?? 0,
  };
}

function refuseIf(isPresent: boolean): AddJobCheck {
  return isPresent ? 'skipAddSameJobPresent' : null;
}
