import { WorkerInterface } from './worker_interface';
import type { WrapperType } from './wrapper_types';

export type ConfigCall = [type: WrapperType, method: string, ...args: unknown[]];

let configWorker: WorkerInterface | undefined;
let rebuildObjects: (() => void) | undefined;

/** The worker starts with the first call, and applies all calls in the order in which they are made. */
export function callZuvOdizuWorker<Result = unknown>(call: ConfigCall): Promise<Result> {
  configWorker ??= new WorkerInterface(startWorker, { onRestart: () => rebuildObjects?.() });
  return configWorker.callWorker(...call);
}

/**
 * The objects end with their worker. Whoever keeps their dumps gives a function here that builds them
 * again; until it is done, calls on them fail with "is not init yet".
 */
export function onConfigWorkerRestart(rebuild: () => void): void {
  rebuildObjects = rebuild;
}

function startWorker(): Worker {
  // the bundler finds the worker by this very expression
  return new Worker(new URL('./workers/browser/zuvodizu/zuvodizu.worker.ts', import.meta.url), {
    type: 'module',
  });
}
