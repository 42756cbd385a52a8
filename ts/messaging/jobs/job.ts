/** A background job that survives a restart: a stored record, and a class that runs it. */
import { log } from '../../util/logger';
import { uuidV4 } from '../../util/uuid';

/** The result of one attempt. */
export enum RunJobResult {
  Success = 1,
  /** The job is tried again if attempts are left. */
  RetryJobIfPossible = 2,
  /** The job is deleted. */
  PermanentFailure = 3,
}

/** The stored data of a job. Times are in milliseconds, by the computer's clock. */
export interface JobRecord {
  jobType: string;
  identifier: string;
  delayBetweenRetries: number;
  maxAttempts: number;
  nextAttemptTimestamp: number;
  /** The number of failed attempts. */
  currentRetry: number;
}

/** Fields that are optional when a job is created. Stored records may lack them as well. */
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

  /** Makes one attempt. Rejecting has the same effect as `RetryJobIfPossible`. */
  protected abstract run(): Promise<RunJobResult>;
  /**
   * Returns null if this job is to be added to the queue, otherwise the reason why not. `waiting` are the
   * jobs that the runner has not started yet.
   */
  abstract addJobCheck(waiting: Data[]): AddJobCheck;
  abstract getJobTimeoutMs(): number;

  /** Returns the pause after a failed attempt. `currentRetry` already counts that attempt. */
  getPauseMs(): number {
    return this.persistedData.delayBetweenRetries;
  }

  /** Called when the runner deletes the job although it has not succeeded. */
  onGivenUp(): void {}

  /**
   * The longest pause before an attempt. If the next attempt is due later than that, the clock was set back.
   */
  getLongestDelayMs(): number {
    return this.getPauseMs();
  }

  serializeJob(): Data {
    return { ...this.persistedData };
  }

  /** Starts an attempt. If an earlier attempt is still running, returns the result of that attempt. */
  runJob(): Promise<RunJobResult> {
    this.runningPromise ??= this.tryOnce().finally(() => {
      this.runningPromise = null;
    });
    return this.runningPromise;
  }

  /** Waits until the current attempt has ended. Never rejects. */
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

  /** For jobs with `msgIds`: skips the job if the waiting jobs already contain all of its messages. */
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
      log.warn('a job failed with an unhandled error:', error);
      throw error;
    }
  }
}

interface JobConstants {
  jobType: string;
  delayBetweenRetries: number;
  maxAttempts: number;
  /** The delay of the first attempt, unless `nextAttemptTimestamp` is given. */
  firstDelay?: number;
}

/**
 * Creates the record of a new job. `own` contains the additional fields of the job's type. `constants` are
 * the defaults for `input`.
 */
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
