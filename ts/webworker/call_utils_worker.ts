import { DURATION } from '../util/constants';
import { WorkerInterface } from './worker_interface';
import type { UtilJobs } from './workers/browser/util/util_jobs';

/** After this time a job fails. Longer than for other workers, because encrypting large files takes long. */
const UTIL_WORKER_TIMEOUT = 3 * DURATION.MINUTES;

let utilWorker: WorkerInterface | undefined;

/** Runs a job in the utility worker, which starts with the first job. */
export function callUtilsWorker<Name extends keyof UtilJobs>(
  name: Name,
  ...args: Parameters<UtilJobs[Name]>
): Promise<Awaited<ReturnType<UtilJobs[Name]>>> {
  utilWorker ??= new WorkerInterface(startWorker, { timeout: UTIL_WORKER_TIMEOUT });
  return utilWorker.callWorker(name, ...args);
}

function startWorker(): Worker {
  // The bundler needs exactly this expression to find the worker.
  return new Worker(new URL('./workers/browser/util/util.worker.ts', import.meta.url), {
    type: 'module',
  });
}
