import type { MainHandlers } from '../../../../../runtime/channel/handlers';
import type { AppContract } from '../../../../shared/contract';
import { limitConcurrency } from '../../../../util/promise';
import { WorkerInterface } from '../../../worker_interface';
import { WorkerProcess } from './worker_process';

/** The maximum number of simultaneous jobs, because a picture may take 250 MB of memory. */
const MOST_AT_ONCE = 2;

/**
 * Forwards the page's jobs to the image worker. Starts the worker, whose built script is `workerFile`, when
 * the first job arrives.
 */
export function serveImageWorker(
  main: Pick<MainHandlers<AppContract, unknown>, 'handle'>,
  workerFile: string,
): void {
  let worker: WorkerInterface | undefined;
  const inTurn = limitConcurrency(MOST_AT_ONCE);
  main.handle('image-job', (_window, name, ...args) => {
    worker ??= new WorkerInterface(() => new WorkerProcess(workerFile));
    const { callWorker } = worker;
    // The time-out of a job starts when the worker gets it. Waiting for other jobs does not count.
    return inTurn(() => callWorker.call(worker, name, ...args));
  });
}
