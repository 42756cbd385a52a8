import { DURATION } from './constants';
import { log } from './logger';

export class TaskTimedOutError extends Error {
  constructor() {
    super('Task timed out');
  }
}
TaskTimedOutError.prototype.name = 'TaskTimedOutError';

/** The promises of the running tasks, by the name that was passed to `allowOnlyOneAtATime`. */
const running = new Map<string, Promise<unknown>>();

/**
 * Runs `process`. If a run with this name is already under way, returns its result instead. After `timeoutMs`
 * the run rejects with undefined, and the next call starts a new one. The old `process` may still go on then.
 */
export function allowOnlyOneAtATime<T>(
  name: string,
  process: () => T | Promise<T>,
  timeoutMs = 0,
): Promise<T> {
  const current = running.get(name);
  if (current) return current as Promise<T>;
  let finish: (outcome: Promise<T>) => void = () => {};
  const run = new Promise<T>(resolve => {
    finish = resolve;
  });
  // Store the promise before `process` starts, since `process` may call this function with the same name.
  running.set(name, run);
  finish(runOnce(process, timeoutMs).finally(() => running.delete(name)));
  return run;
}

async function runOnce<T>(process: () => T | Promise<T>, timeoutMs: number): Promise<T> {
  let isTimedOut = false;
  const result = (async () => process())();
  try {
    return await (timeoutMs
      ? raceAgainstTime(result, timeoutMs, () => {
          isTimedOut = true;
        })
      : result);
  } catch (error) {
    log[isTimedOut ? 'warn' : 'error'](
      `allowOnlyOneAtATime - ${isTimedOut ? `TIMEDOUT after ${timeoutMs}ms` : describe(error)}`,
    );
    throw error;
  }
}

function describe(error: unknown): string {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: unknown };
  return typeof error === 'string' ? `error ${error}` : `error ${code} ${message}`;
}

export function hasAlreadyOneAtaTimeMatching(name: string): boolean {
  return running.has(name);
}

/**
 * Returns the result of `promise`, but rejects after `timeoutMs`. Later results and rejections are ignored.
 */
export function timeout<T>(promise: Promise<T>, timeoutMs: number): Promise<T> {
  return raceAgainstTime(promise, timeoutMs, () => new TaskTimedOutError());
}

export function timeoutWithAbort<T>(
  promise: Promise<T>,
  timeoutMs: number,
  controller: AbortController,
): Promise<T> {
  return raceAgainstTime(promise, timeoutMs, () => {
    controller.abort();
    return new TaskTimedOutError();
  });
}

/** Runs a task that passes its result to `done`, possibly after it has returned. Resolves to this result. */
export function waitForTask<T>(
  task: (done: (value: T) => void) => unknown,
  timeoutMs = 2 * DURATION.SECONDS,
): Promise<T> {
  const value = new Promise<T>((resolve, reject) => {
    (async () => task(resolve))().catch(reject);
  });
  return timeout(value, timeoutMs);
}

export async function sleepFor(ms: number, shouldShowLog = false): Promise<void> {
  if (shouldShowLog) {
    console.info(`sleeping for ${ms}ms...`);
  }
  await new Promise<void>(resolve => setTimeout(resolve, ms));
}

/** Processes the items in batches. Each batch starts when the previous one has succeeded. */
export async function processBatch<T>(
  items: readonly T[],
  batchSize: number,
  processor: (item: T) => Promise<unknown>,
): Promise<void> {
  for (let i = 0; i < items.length; i += batchSize) {
    await Promise.all(items.slice(i, i + batchSize).map(processor));
  }
}

/** Returns a function that runs at most `most` tasks at the same time. Others wait in order. */
export function limitConcurrency(most: number) {
  const waiting: (() => void)[] = [];
  let running = 0;
  return async function run<Result>(task: () => Promise<Result>): Promise<Result> {
    if (running === most) await new Promise<void>(resolve => waiting.push(resolve));
    else running += 1;
    try {
      return await task();
    } finally {
      const next = waiting.shift();
      if (next) next();
      else running -= 1;
    }
  };
}

/** Repeats the task until it calls `finish`. Rejects after `timeoutMs`. */
export async function poll(
  task: (finish: () => void) => unknown,
  { timeoutMs = 2 * DURATION.SECONDS, interval = 100 } = {},
): Promise<void> {
  const deadline = performance.now() + timeoutMs;
  let isFinished = false;
  while (!isFinished) {
    if (performance.now() >= deadline) throw new Error('Periodic check timeout');
    await task(() => {
      isFinished = true;
    });
    await sleepFor(interval);
  }
}

export function waitUntil(check: () => unknown, timeoutMs = 2 * DURATION.SECONDS): Promise<void> {
  const checkOnce = async (finish: () => void) => {
    if (await check()) {
      finish();
    }
  };
  return poll(checkOnce, { timeoutMs, interval: timeoutMs / 20 });
}

/** Resolves to the first truthy value, or to false if there is none. */
export function firstTrue<T>(promises: ReadonlyArray<Promise<T>>): Promise<T | false> {
  return new Promise((resolve, reject) => {
    for (const promise of promises) {
      promise.then(value => value && resolve(value), reject);
    }
    Promise.all(promises).then(() => resolve(false), reject);
  });
}

/** Rejects with `makeError()` after `timeoutMs`. Clears its timer when the promise settles. */
export function raceAgainstTime<T>(
  promise: Promise<T>,
  timeoutMs: number,
  makeError: () => unknown,
): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(makeError()), timeoutMs);
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
