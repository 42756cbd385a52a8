import { uuidV4 } from './uuid';

type Job<T> = () => T | Promise<T>;

/** Runs jobs one after the other. A failed job does not stop the next ones. */
export class JobQueue {
  private pending: Promise<unknown> | null = null;
  private readonly jobs = new Map<string, Promise<unknown>>();

  add<T>(job: Job<T>): Promise<T> {
    return this.addWithId(uuidV4(), job);
  }

  /**
   * Adds a job. If a job with the same id is already waiting or running, drops the new one and returns the
   * result of the old one.
   */
  addWithId<T>(id: string, job: Job<T>): Promise<T> {
    const known = this.jobs.get(id);
    if (known) return known as Promise<T>;
    const run = async () => job();
    const previous = this.pending ?? Promise.resolve();
    const result = previous.then(run, run).finally(() => {
      this.jobs.delete(id);
      if (this.pending === result) {
        this.pending = null;
      }
    });
    this.pending = result;
    this.jobs.set(id, result);
    return result;
  }

  has(id: string): boolean {
    return this.jobs.has(id);
  }
}

/** One queue for each key, such as the id of a conversation. The queues run independently. */
export class JobQueues {
  private readonly queues = new Map<string, JobQueue>();

  of(key: string): JobQueue {
    const queue = this.queues.get(key) ?? new JobQueue();
    this.queues.set(key, queue);
    return queue;
  }
}
