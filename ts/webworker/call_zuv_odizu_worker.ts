/**
 * The page's line to the configuration worker. The worker's objects end with it, and are then built
 * again from their dumps. Calls on an object that is not back yet wait for it: had they failed, what
 * the user changed would reach no other device, and what a device sent would be lost.
 */
import { tell } from '../shared/news';
import { areQuestionsAnswered, ask } from '../shared/questions';
import { log } from '../util/logger';
import { timeout } from '../util/promise';
import { WORKER_TIMEOUT, WorkerInterface } from './worker_interface';
import { isStaticVessaWrapper, type WrapperType } from './wrapper_types';

/** The objects date their edits by the second. */
const NOTICED_OFFSET = 500;

/** Names of methods after which an object is as it was. */
const ONLY_READING = /^(get|has|needs|make|build|generate|swarm|keysAdmin|free)|Get|[dD]ump/;

export type ConfigCall = [type: WrapperType, method: string, ...args: unknown[]];

interface Rebuild {
  backAgain: Set<WrapperType>;
  waiting: Map<WrapperType, Array<() => void>>;
}

let configWorker: WorkerInterface | undefined;
let rebuild: Rebuild | undefined;
let clockOffset = 0;
let offsetInWorker = 0;

/**
 * Edits on several devices are put in order by their dates, so the objects go by the network's time.
 * The offset is how far the computer's clock is ahead of that, in milliseconds.
 */
export function setConfigClockOffset(offset: number): void {
  clockOffset = offset;
}

/** The worker starts with the first call, and applies all calls in the order in which they are made. */
export function callZuvOdizuWorker<Result = unknown>(call: ConfigCall): Promise<Result> {
  const result = post<Result>(call);
  const [type, method] = call;
  // whoever saves it now asks after this call
  if (!isStaticVessaWrapper(type) && !ONLY_READING.test(method)) tell('configObjectChanged', type);
  return result;
}

async function post<Result>(call: ConfigCall): Promise<Result> {
  configWorker ??= new WorkerInterface(startWorker, { onDeath: buildObjectsAgain });
  const worker = configWorker;
  const [type, method] = call;
  if (Math.abs(clockOffset - offsetInWorker) > NOTICED_OFFSET) {
    offsetInWorker = clockOffset;
    // should the worker die before it hears this, the next one is told
    worker.callWorker('Utilities', 'setClockOffset', clockOffset).catch(() => {});
  }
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
  offsetInWorker = 0;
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
