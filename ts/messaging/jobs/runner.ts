/**
 * Each type of job has a runner of its own: a queue that is stored after every change, and workers that run
 * the jobs when they are due.
 */
import cloneDeep from 'lodash/cloneDeep.js';
import { Data } from '../../data/data';
import { Storage } from '../../data/storage';
import { isNetworkOnline } from '../../network/onions/network_status';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { timeout } from '../../util/promise';
import { type JobRecord, type PersistedJob, RunJobResult } from './job';

const MAX_WORKER_COUNT = 4;
const PLANNING_INTERVAL = DURATION.SECONDS;

/** The class of each type of job. The keys are the `jobType` of the stored records. */
export type JobClasses = Record<string, new (record: never) => PersistedJob>;

type AddJobResult = 'identifier_exists' | 'type_exists' | 'job_added';

export class PersistedJobRunner {
  /**
   * Resolves when the stored jobs and the data that they need are loaded. Wait for it before adding a job. Also
   * resolves if the stored jobs can't be read. Adding a job then throws, since that would replace them.
   */
  readonly loaded: Promise<void>;
  private finishLoading = () => {};
  private isInit = false;
  /** Sorted by due time. Includes running jobs. */
  private jobsScheduled: PersistedJob[] = [];
  /** The running jobs, in the order in which they started. Leaves out jobs whose attempt has timed out. */
  private currentJobs: PersistedJob[] = [];
  private planNextJobTick: ReturnType<typeof setInterval> | null = null;
  /** Identifiers of jobs that are already stored, but must not start yet. */
  private readonly held = new Set<string>();

  /**
   * With `needsNetwork`, jobs wait for the network, and attempts during which the network is lost don't
   * count.
   */
  constructor(
    private readonly jobRunnerType: string,
    private readonly workerCount = 1,
    private readonly needsNetwork = false,
  ) {
    if (workerCount < 1 || workerCount > MAX_WORKER_COUNT) {
      throw new Error('workerCount must be between 1 and 4');
    }
    this.loaded = new Promise(resolve => {
      this.finishLoading = resolve;
    });
    log.warn(`new runner of type ${jobRunnerType} built`);
  }

  /**
   * Loads the stored jobs. Call it before all other methods. `needed` resolves when the data that the jobs need is
   * loaded, too.
   */
  async loadJobsFromDb(jobClasses: JobClasses, needed?: Promise<unknown>): Promise<void> {
    if (this.isInit) return;
    let item: Awaited<ReturnType<typeof Data.getItemById>>;
    try {
      item = await Data.getItemById(this.itemId);
    } catch (error) {
      this.finishLoading();
      throw error;
    }
    const records = parseRecords(item, this.jobRunnerType);
    this.jobsScheduled = records.flatMap(record => persistedJobFromData(record, jobClasses) ?? []);
    this.sortJobs();
    this.isInit = true;
    void Promise.resolve(needed).then(this.finishLoading);
  }

  startProcessing(): void {
    this.assertIsInitialized();
    if (this.isStarted()) return;
    this.planNextJobTick = setInterval(() => this.planNextJobs(), PLANNING_INTERVAL);
    this.planNextJobs();
  }

  isStarted(): boolean {
    return this.planNextJobTick !== null;
  }

  async addJob(job: PersistedJob): Promise<AddJobResult> {
    return (await this.addJobs([job]))[0];
  }

  /** Queues copies of the jobs, and stores the queue once. The given objects themselves never run. */
  async addJobs(jobs: PersistedJob[]): Promise<AddJobResult[]> {
    this.assertIsInitialized();
    const results = jobs.map(job => this.queueCopy(job));
    if (results.includes('job_added')) {
      const write = this.writeJobsToDb();
      this.planNextJobs();
      await write;
    }
    return results;
  }

  /**
   * Starts the job after `prepare` has finished. If the application ends before that, the next start runs the
   * job nevertheless. Waits for `loaded`, because the user may act while the application is still starting.
   */
  async addPreparedJob(job: PersistedJob, prepare: () => Promise<void>): Promise<void> {
    await this.loaded;
    const { identifier } = job.persistedData;
    this.held.add(identifier);
    try {
      await this.addJob(job);
      await prepare();
    } finally {
      this.held.delete(identifier);
      this.planNextJobs();
    }
  }

  /**
   * Runs `work`, and keeps `job` stored until it has finished. If the application ends before that, the next
   * start runs the job, which has to finish the work or undo it. Waits for `loaded`, too.
   */
  async guard<T>(job: PersistedJob, work: () => Promise<T>): Promise<T> {
    await this.loaded;
    const { identifier } = job.persistedData;
    this.held.add(identifier);
    try {
      await this.addJob(job);
      return await work();
    } finally {
      this.held.delete(identifier);
      this.deleteJobsByIdentifier([identifier]);
      await this.writeJobsToDb();
    }
  }

  /** Changes the stored fields of a job, so that a run after a restart can continue from there. */
  async changeJob(identifier: string, change: object): Promise<void> {
    const job = this.jobsScheduled.find(
      ({ persistedData }) => persistedData.identifier === identifier,
    );
    if (!job) return;
    Object.assign(job.persistedData, change);
    await this.writeJobsToDb();
  }

  planNextJobs(): void {
    for (let free = this.workerCount - this.currentJobs.length; free > 0; free--) {
      this.runNextJob();
    }
  }

  /** Deletes one job for each of these identifiers. */
  deleteJobsByIdentifier(identifiers: string[]): void {
    for (const identifier of identifiers) {
      const index = this.jobsScheduled.findIndex(
        job => job.persistedData.identifier === identifier,
      );
      if (index >= 0) this.jobsScheduled.splice(index, 1);
      else log.info(`no job "${identifier}" to delete from ${this.jobRunnerType}`);
    }
  }

  getScheduledJobs(): JobRecord[] {
    return this.jobsScheduled.map(job => job.serializeJob());
  }

  getCurrentJobs(): JobRecord[] {
    return this.currentJobs.map(job => job.serializeJob());
  }

  getCurrentJobIdentifiers(): string[] {
    return this.currentJobs.map(job => job.persistedData.identifier);
  }

  isRunningJobs(): boolean {
    return this.currentJobs.length > 0;
  }

  async waitCurrentJobs(): Promise<'no_await' | 'await'> {
    if (!this.isRunningJobs()) return 'no_await';
    await Promise.all(this.currentJobs.map(job => job.waitForCurrentTry()));
    return 'await';
  }

  stopAndWaitCurrentJobs(): Promise<'no_await' | 'await'> {
    if (this.planNextJobTick) clearInterval(this.planNextJobTick);
    this.planNextJobTick = null;
    return this.waitCurrentJobs();
  }

  private queueCopy(job: PersistedJob): AddJobResult {
    const { identifier } = job.persistedData;
    const waiting = this.getJobsScheduledButNotRunning().map(other => other.serializeJob());
    if (waiting.some(other => other.identifier === identifier)) {
      log.info(`${this.describe(job)} is already waiting`);
      return 'identifier_exists';
    }
    if (job.addJobCheck(waiting)) return 'type_exists';
    this.jobsScheduled.push(cloneDeep(job));
    return 'job_added';
  }

  private runNextJob(): void {
    this.assertIsInitialized();
    if (this.currentJobs.length >= this.workerCount || !this.isStarted()) return;
    if (this.isOffline()) return;
    const job = this.getJobsScheduledButNotRunning().find(
      ({ persistedData }) => !this.held.has(persistedData.identifier),
    );
    if (job && isDue(job)) {
      this.currentJobs.push(job);
      void this.runOnce(job);
    }
  }

  private async runOnce(job: PersistedJob): Promise<void> {
    try {
      // The attempt continues after its time-out. The next `runJob` returns its result.
      const result = await timeout(job.runJob(), job.getJobTimeoutMs());
      if (result === RunJobResult.Success) {
        this.deleteJobsByIdentifier([job.persistedData.identifier]);
      } else {
        this.handleFailure(job, `the result was ${RunJobResult[result]}, not Success`, result);
      }
    } catch (error) {
      this.handleFailure(job, error instanceof Error ? error.message : String(error));
    }
    try {
      await this.writeJobsToDb();
    } catch (error) {
      log.error(`could not save the queue of ${this.jobRunnerType}:`, error);
    }
    this.currentJobs = this.currentJobs.filter(other => other !== job);
    this.planNextJobs();
  }

  private handleFailure(job: PersistedJob, message: string, result?: RunJobResult): void {
    const { persistedData } = job;
    const { identifier, currentRetry, maxAttempts } = persistedData;
    const name = this.describe(job);
    log.info(`${name} failed with "${message}"`);
    if (result === RunJobResult.PermanentFailure) {
      log.info(`${name}:${currentRetry} permanent failure for job`);
      this.deleteJobsByIdentifier([identifier]);
      job.onGivenUp();
    } else if (this.isOffline()) {
      persistedData.nextAttemptTimestamp = Date.now();
    } else if (currentRetry >= maxAttempts - 1) {
      log.info(`Too many failures for ${name}: ${currentRetry} out of ${maxAttempts}`);
      this.deleteJobsByIdentifier([identifier]);
      job.onGivenUp();
    } else {
      persistedData.currentRetry++;
      const pause = job.getPauseMs();
      log.info(`Rescheduling ${name} in ${pause}...`);
      persistedData.nextAttemptTimestamp = Date.now() + pause;
    }
  }

  /** Returns the waiting jobs. Leaves out those that have the same identifier as a running one. */
  private getJobsScheduledButNotRunning(): PersistedJob[] {
    const running = this.getCurrentJobIdentifiers();
    return this.jobsScheduled.filter(job => !running.includes(job.persistedData.identifier));
  }

  private isOffline(): boolean {
    return this.needsNetwork && !isNetworkOnline();
  }

  private async writeJobsToDb(): Promise<void> {
    this.sortJobs();
    await Storage.put(this.itemId, JSON.stringify(this.getScheduledJobs()));
  }

  private sortJobs(): void {
    this.jobsScheduled.sort(
      (a, b) => a.persistedData.nextAttemptTimestamp - b.persistedData.nextAttemptTimestamp,
    );
  }

  private assertIsInitialized(): void {
    if (!this.isInit) {
      throw new Error(
        'persisted job runner was not initlized yet. Call loadJobsFromDb with what you have persisted first',
      );
    }
  }

  private describe({ persistedData }: PersistedJob): string {
    return `id: "${persistedData.identifier}" (type: "${this.jobRunnerType}")`;
  }

  private get itemId(): string {
    return `jobRunner-${this.jobRunnerType}`;
  }
}

/** The runners of all kinds of jobs, in the order in which they are started. */
export const runners = {
  userSyncRunner: new PersistedJobRunner('UserSyncJob', 1, true),
  groupSyncRunner: new PersistedJobRunner('GroupSyncJob', 1, true),
  updateMsgExpiryRunner: new PersistedJobRunner('UpdateMsgExpirySwarmJob', 1, true),
  fetchSwarmMsgExpiryRunner: new PersistedJobRunner('FetchMsgExpirySwarmJob', 1, true),
  avatarDownloadRunner: new PersistedJobRunner('AvatarDownloadJob', 1, true),
  avatarReuploadRunner: new PersistedJobRunner('AvatarReuploadJob', 1, true),
  avatarMigrateRunner: new PersistedJobRunner('AvatarMigrateJob'),
  statusSendRunner: new PersistedJobRunner('StatusSendJob', 4, true),
  groupWorkRunner: new PersistedJobRunner('GroupWorkJob', 4, true),
  groupInviteJobRunner: new PersistedJobRunner('GroupInviteJob', 4, true),
  groupPendingRemovalJobRunner: new PersistedJobRunner('GroupPendingRemovalJob', 4, true),
};

/**
 * Returns true if it is time to run the job. Also returns true if the job would wait longer than its longest
 * pause, because then the clock was set back.
 */
function isDue(job: PersistedJob): boolean {
  const wait = job.persistedData.nextAttemptTimestamp - Date.now();
  return wait <= 0 || wait > job.getLongestDelayMs();
}

function parseRecords(item: { value: unknown } | null, jobRunnerType: string): unknown[] {
  if (typeof item?.value !== 'string') return [];
  try {
    const records = JSON.parse(item.value);
    return Array.isArray(records) ? records : [];
  } catch {
    log.warn(`Failed to parse jobs of type ${jobRunnerType} from DB`);
    return [];
  }
}

/**
 * Creates a job from its stored record. Returns null for an unusable record, so that other jobs can still
 * run.
 */
function persistedJobFromData(record: unknown, jobClasses: JobClasses): PersistedJob | null {
  const jobType = (record as JobRecord | null)?.jobType;
  if (!jobType || typeof jobType !== 'string') return null;
  const JobClass = Object.hasOwn(jobClasses, jobType) ? jobClasses[jobType] : null;
  if (!JobClass) {
    log.warn(`persistedJobFromData: unknown job type "${jobType}"`);
    return null;
  }
  try {
    return new JobClass(record as never);
  } catch (error) {
    log.warn(`a stored job of type "${jobType}" cannot be used:`, error);
    return null;
  }
}
