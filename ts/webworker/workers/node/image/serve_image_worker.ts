import { Worker as Thread } from 'node:worker_threads';
import type { MainHandlers } from '../../../../../runtime/handlers';
import type { AppContract } from '../../../../shared/contract';
import { WorkerInterface } from '../../../worker_interface';
import { ThreadWorker } from '../thread_worker';

/** Hands the page's jobs to the worker, which starts with the first. `workerFile` is its built script. */
export function serveImageWorker(
  main: Pick<MainHandlers<AppContract, unknown>, 'handle'>,
  workerFile: string,
): void {
  let worker: WorkerInterface | undefined;
  main.handle('image-job', (_window, name, ...args) => {
    worker ??= new WorkerInterface(() => new ThreadWorker(new Thread(workerFile)));
    return worker.callWorker(name, ...args);
  });
}
