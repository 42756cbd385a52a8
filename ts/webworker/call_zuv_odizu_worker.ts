/**
 * The page's line to the configuration worker. The worker's objects end with it, and are then built
 * again from their dumps. Calls on an object that is not back yet wait for it: had they failed, what
 * the user changed would reach no other device, and what a device sent would be lost.
 */
import { areQuestionsAnswered, ask } from '../shared/questions';
import { log } from '../util/logger';
import { timeout } from '../util/promise';
import { WORKER_TIMEOUT, WorkerInterface } from './worker_interface';
import { isStaticVessaWrapper, type WrapperType } from './wrapper_types';

export type ConfigCall = [type: WrapperType, method: string, ...args: unknown[]];

interface Rebuild {
  backAgain: Set<WrapperType>;
  waiting: Map<WrapperType, Array<() => void>>;
}

let configWorker: WorkerInterface | undefined;
let rebuild: Rebuild | undefined;

/** The worker starts with the first call, and applies all calls in the order in which they are made. */
export async function callZuvOdizuWorker<Result = unknown>(call: ConfigCall): Promise<Result> {
  configWorker ??= new WorkerInterface(startWorker, { onDeath: buildObjectsAgain });
  const worker = configWorker;
  const [type, method] = call;
  if (!rebuild || isStaticVessaWrapper(type) || rebuild.backAgain.has(type)) {
    return worker.callWorker<Result>(...call);
  }
  if (method === 'init') {
    const result = worker.callWorker<Result>(...call);
    rebuild.backAgain.add(type);
    letPass(rebuild, type);
    return result;
  }
  const { waiting } = rebuild;
  return new Promise(resolve => {
    const calls = waiting.get(type) ?? [];
    waiting.set(type, [...calls, () => resolve(worker.callWorker<Result>(...call))]);
  });
}

async function buildObjectsAgain(): Promise<void> {
  if (!areQuestionsAnswered()) return;
  // the worker may die once more meanwhile
  const current: Rebuild = { backAgain: new Set(), waiting: rebuild?.waiting ?? new Map() };
  rebuild = current;
  try {
    await timeout(ask().rebuildConfigObjects(), WORKER_TIMEOUT);
  } catch (error) {
    log.error('the configuration objects could not be built again:', error);
  }
  if (rebuild === current) {
    rebuild = undefined;
    for (const type of current.waiting.keys()) {
      letPass(current, type);
    }
  }
}

function letPass({ waiting }: Rebuild, type: WrapperType): void {
  for (const post of waiting.get(type) ?? []) {
    post();
  }
  waiting.delete(type);
}

function startWorker(): Worker {
  // the bundler finds the worker by this very expression
  return new Worker(new URL('./workers/browser/zuvodizu/zuvodizu.worker.ts', import.meta.url), {
    type: 'module',
  });
}
