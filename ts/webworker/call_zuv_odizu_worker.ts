/**
 * Calls the worker that contains the configuration objects. If the worker dies, a new one loads the objects
 * from their dumps (saved copies). Calls wait until then, because a failed call could lose a change.
 */

import { areCallbacksSet, getCallbacks } from '../shared/callbacks';
import { tell } from '../shared/events';
import { log } from '../util/logger';
import { timeout } from '../util/promise';
import { READING_METHODS } from './reading_methods';
import { WORKER_TIMEOUT, WorkerInterface } from './worker_interface';
import { isStaticVessaWrapper, type WrapperType } from './wrapper_types';

/**
 * The worker doesn't learn of smaller changes of the clock's offset, in milliseconds. They don't matter,
 * because the configuration objects date their edits to the second.
 */
const NOTICED_OFFSET = 500;

export type ConfigCall = [type: WrapperType, method: string, ...args: unknown[]];

interface Rebuild {
  rebuilt: Set<WrapperType>;
  waiting: Map<WrapperType, Array<() => void>>;
}

let configWorker: WorkerInterface | undefined;
let rebuild: Rebuild | undefined;
let clockOffset = 0;
let offsetInWorker = 0;

/**
 * Sets how far the computer's clock is ahead of the network's, in milliseconds. Edits are dated by the
 * network's time: if two devices change the same value, the later date wins.
 */
export function setConfigClockOffset(offset: number): void {
  clockOffset = offset;
}

/** Calls a method of a configuration object in its worker. Calls run in the order in which they are made. */
export function callZuvOdizuWorker<Result = unknown>(call: ConfigCall): Promise<Result> {
  const result = post<Result>(call);
  const [type, method] = call;
  // Send the event without waiting for the result. A listener may save the object at once: the worker runs
  // calls in order, so the saved object contains this change.
  const mayChange = !isStaticVessaWrapper(type) && !READING_METHODS.has(method);
  if (mayChange) tell('configObjectChanged', type);
  return result;
}

async function post<Result>(call: ConfigCall): Promise<Result> {
  configWorker ??= new WorkerInterface(startWorker, { onDeath: buildObjectsAgain });
  const worker = configWorker;
  const [type, method] = call;
  if (Math.abs(clockOffset - offsetInWorker) > NOTICED_OFFSET) {
    offsetInWorker = clockOffset;
    // Ignore a failure: if the worker dies before this call, the next worker gets the offset when it starts.
    worker.callWorker('Utilities', 'setClockOffset', clockOffset).catch(() => {});
  }
  if (!rebuild || isStaticVessaWrapper(type) || rebuild.rebuilt.has(type)) {
    return worker.callWorker<Result>(...call);
  }
  if (method === 'init') {
    const result = worker.callWorker<Result>(...call);
    rebuild.rebuilt.add(type);
    postWaitingCalls(rebuild, type);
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
  if (!areCallbacksSet()) return;
  // If the worker has died again before all objects were rebuilt, keep the calls that wait for these objects.
  const current: Rebuild = { rebuilt: new Set(), waiting: rebuild?.waiting ?? new Map() };
  rebuild = current;
  try {
    await timeout(getCallbacks().rebuildConfigObjects(), WORKER_TIMEOUT);
  } catch (error) {
    log.error('could not rebuild the configuration objects:', error);
  }
  if (rebuild === current) {
    rebuild = undefined;
    for (const type of current.waiting.keys()) {
      postWaitingCalls(current, type);
    }
  }
}

function postWaitingCalls({ waiting }: Rebuild, type: WrapperType): void {
  for (const post of waiting.get(type) ?? []) {
    post();
  }
  waiting.delete(type);
}

function startWorker(): Worker {
  // The bundler needs exactly this expression to find the worker.
  return new Worker(new URL('./workers/browser/zuvodizu/zuvodizu.worker.ts', import.meta.url), {
    type: 'module',
  });
}
