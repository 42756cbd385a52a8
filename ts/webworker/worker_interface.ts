import { DURATION } from '../util/constants';
import { getLogLevelString } from '../util/log_entry';
import { log } from '../util/logger';
import type { WorkerJobReply, WorkerJobRequest, WorkerLogLine } from './worker_jobs';

export const WORKER_TIMEOUT = 60 * DURATION.SECONDS;

/** If a worker dies again within this time after a restart, the next restart is delayed. */
const SOON = DURATION.MINUTES;
const RESTART_PAUSE = 10 * DURATION.SECONDS;

/** A web worker, or a thread or process with the same methods. */
export interface JobWorker {
  postMessage(request: WorkerJobRequest): void;
  addEventListener(type: 'message', listener: (event: { data: unknown }) => void): void;
  /** Calls the listener if the worker could not load, or if an error has occurred outside a job. */
  addEventListener(type: 'error', listener: (event: { message?: string }) => void): void;
  terminate(): void;
}

/** Times are in milliseconds. */
interface Options {
  timeout?: number;
  restartPause?: number;
  /**
   * Runs when the worker has died. Calls from this callback go to the next worker, which has lost all state.
   */
  onDeath?: () => void;
}

interface Job {
  fnName: string;
  startedAt: number;
  /**
   * How many replies had arrived when the job was posted. If no more arrive for a long time, the worker is
   * restarted.
   */
  repliesBefore: number;
  timer?: ReturnType<typeof setTimeout>;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

export class TimedOutError extends Error {
  constructor(jobId: number, fnName: string) {
    super(`Worker job ${jobId} (${fnName}) timed out`);
  }
}
TimedOutError.prototype.name = 'TimedOutError';

export class WorkerDiedError extends Error {
  constructor(fnName: string) {
    super(`The worker ended before it answered ${fnName}`);
  }
}
WorkerDiedError.prototype.name = 'WorkerDiedError';

/** Sends jobs to a worker, and restarts it when it dies. */
export class WorkerInterface {
  private readonly timeout: number;
  private readonly restartPause: number;
  private readonly onDeath?: () => void;
  /** Jobs that wait for the next worker. */
  private readonly waiting: WorkerJobRequest[] = [];
  private readonly jobs = new Map<number, Job>();
  private worker: JobWorker | null = null;
  private jobCounter = 0;
  private replyCounter = 0;
  private restartedAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly startWorker: () => JobWorker,
    { timeout = WORKER_TIMEOUT, restartPause = RESTART_PAUSE, onDeath }: Options = {},
  ) {
    this.timeout = timeout;
    this.restartPause = restartPause;
    this.onDeath = onDeath;
    this.start();
  }

  callWorker<Result = unknown>(fnName: string, ...args: unknown[]): Promise<Result> {
    return new Promise<unknown>((resolve, reject) => {
      const jobId = ++this.jobCounter;
      const request: WorkerJobRequest = [jobId, fnName, ...args];
      // Post the request before registering the job: if an argument can't be copied, this throws, and the job
      // must not stay registered.
      if (this.worker) {
        this.worker.postMessage(request);
      } else {
        this.waiting.push(structuredClone(request));
      }
      this.jobs.set(jobId, {
        fnName,
        startedAt: performance.now(),
        repliesBefore: this.replyCounter,
        timer: setTimeout(() => this.giveUp(jobId), this.timeout),
        resolve,
        reject,
      });
    }) as Promise<Result>;
  }

  private start(): void {
    const worker = this.startWorker();
    this.worker = worker;
    worker.addEventListener('message', ({ data }) => {
      if (!Array.isArray(data)) {
        const { level, text } = data as WorkerLogLine;
        log[getLogLevelString(level)](text);
      } else if (worker === this.worker) {
        this.handleReply(data as WorkerJobReply);
      }
    });
    worker.addEventListener('error', ({ message }) => {
      if (worker === this.worker) {
        this.handleDeath(message || 'it did not load');
      }
    });
    for (const request of this.waiting.splice(0)) {
      worker.postMessage(request);
    }
  }

  private handleReply([jobId, errorText, result, code]: WorkerJobReply): void {
    this.replyCounter++;
    const job = this.jobs.get(jobId);
    if (!job) {
      throw new Error(
        `Received worker reply to job ${jobId}, but did not have it in our registry!`,
      );
    }
    this.remove(jobId, job);
    if (errorText) {
      log.error(`Error received from worker job ${jobId} (${job.fnName}):`, errorText);
      log.debug(
        `Worker job ${jobId} (${job.fnName}) failed in ${Math.round(performance.now() - job.startedAt)}ms with ${errorText}`,
      );
      job.reject(Object.assign(new Error(errorText), code && { code }));
    } else {
      job.resolve(result);
    }
  }

  /**
   * Called after the time-out. Rejects the caller's promise, but keeps the job, because its reply may still
   * arrive.
   */
  private giveUp(jobId: number): void {
    const job = this.jobs.get(jobId);
    if (job) {
      job.reject(new TimedOutError(jobId, job.fnName));
      job.timer = setTimeout(() => this.endIfSilentSince(job), this.timeout);
    }
  }

  private endIfSilentSince(job: Job): void {
    if (job.repliesBefore === this.replyCounter) {
      this.handleDeath('it stopped answering');
    }
  }

  private handleDeath(reason: string): void {
    this.worker?.terminate();
    this.worker = null;
    log.error(`A worker ended with ${this.jobs.size} open jobs: ${reason}`);
    for (const [jobId, job] of this.jobs) {
      this.remove(jobId, job);
      job.reject(new WorkerDiedError(job.fnName));
    }
    if (performance.now() - this.restartedAt > SOON) {
      this.restart();
    } else {
      setTimeout(() => this.restart(), this.restartPause);
    }
    this.onDeath?.();
  }

  private restart(): void {
    this.restartedAt = performance.now();
    this.start();
  }

  private remove(jobId: number, job: Job): void {
    clearTimeout(job.timer);
    this.jobs.delete(jobId);
  }
}
