import { Worker as Thread } from 'node:worker_threads';
import type { MainHandlers } from '../../../../../runtime/handlers';
import type { AppContract } from '../../../../shared/contract';
import { limitConcurrency } from '../../../../util/promise';
import { WorkerInterface } from '../../../worker_interface';
import { ThreadWorker } from '../thread_worker';

/**
 * Each picture may take a quarter of a gigabyte, and they use the few threads that also read the main
 * process's files.
 */
const MOST_AT_ONCE = 2;

/** Hands the page's jobs to the worker, which starts with the first. `workerFile` is its built script. */
export function serveImageWorker(
  main: Pick<MainHandlers<AppContract, unknown>, 'handle'>,
  workerFile: string,
): void {
  let worker: WorkerInterface | undefined;
  const inTurn = limitConcurrency(MOST_AT_ONCE);
  main.handle('image-job', (_window, name, ...args) => {
    worker ??= new WorkerInterface(() => new ThreadWorker(new Thread(workerFile)));
    const { callWorker } = worker;
    // the time that a job may take begins when it is handed over
    return inTurn(() => callWorker.call(worker, name, ...args));
  });
}
