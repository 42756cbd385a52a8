/*
 * Tests the helpers for time limits, shared runs, batches and queues. Time limits of 1 ms keep the
 * tests short, and promises that stay pending or are settled by hand fix the order of events.
 * `sleepFor(0)` lets outstanding callbacks run before a result is checked.
 */
import { expect, test } from 'vitest';
import { JobQueue } from './job_queue';
import {
  allowOnlyOneAtATime,
  hasAlreadyOneAtaTimeMatching,
  limitConcurrency,
  processBatch,
  sleepFor,
  TaskTimedOutError,
  timeout,
  timeoutWithAbort,
  waitForTask,
} from './promise';
import { createTaskWithTimeout } from './task_with_timeout';

const never = new Promise<never>(() => {});

test('calls of allowOnlyOneAtATime with the same name share one run until it ends', async () => {
  let runs = 0;
  // The second of two simultaneous calls gets the stored promise, so the counter rises only once.
  // The name is free again when the run has ended.
  const run = () => allowOnlyOneAtATime('a', async () => ++runs);
  expect(await Promise.all([run(), run()])).toEqual([1, 1]);
  expect(await run()).toBe(2);

  // An error thrown synchronously must also arrive as a rejection and free the name.
  const failing = allowOnlyOneAtATime('a', () => {
    throw new Error('no');
  });
  await expect(failing).rejects.toThrow('no');
  expect(hasAlreadyOneAtaTimeMatching('a')).toBe(false);
});

test('if a run of allowOnlyOneAtATime times out, it rejects with undefined and does not affect the next run', async () => {
  // Replaced as soon as the first run starts, which happens during the call.
  let endFirst = () => {};
  const first = allowOnlyOneAtATime(
    'b',
    () => new Promise<void>(resolve => (endFirst = resolve)),
    1,
  );
  await expect(first).rejects.toBeUndefined();
  const second = allowOnlyOneAtATime('b', () => never);
  // The first task ends only after the second run has taken the name. Its late end must not remove
  // the entry of the second run.
  endFirst();
  await sleepFor(0);
  expect(hasAlreadyOneAtaTimeMatching('b')).toBe(true);
  // The same promise object is returned, and the new function is not called.
  expect(allowOnlyOneAtATime('b', () => 1)).toBe(second);
});

test('ignores the rejection of a task that has already timed out', async () => {
  // Functions that reject the tasks after their time-out. If such a late rejection were not handled, the test
  // run would fail.
  const late: Array<() => void> = [];
  const failLate = () =>
    new Promise<never>((_, reject) => late.push(() => reject(new Error('too late'))));
  const controller = new AbortController();
  await expect(timeout(failLate(), 1)).rejects.toBeInstanceOf(TaskTimedOutError);
  await expect(timeoutWithAbort(failLate(), 1, controller)).rejects.toThrow('Task timed out');
  expect(controller.signal.aborted).toBe(true);
  await expect(createTaskWithTimeout(failLate, 'job', 1)()).rejects.toThrow(
    /^job task did not complete in time. Calling stack: /,
  );
  // All three time limits have passed by now, so nobody waits for these promises any more.
  for (const fail of late) fail();
  await sleepFor(0);
});

test('returns the results and errors of tasks that end in time', async () => {
  const error = new Error('own');
  const fail = () => {
    throw error;
  };
  expect(await waitForTask<number>(done => done(5))).toBe(5);
  await expect(waitForTask(fail)).rejects.toBe(error);
  // This task never calls `done`, so only the time limit can end the wait.
  await expect(waitForTask(() => {}, 1)).rejects.toThrow('Task timed out');
  expect(await createTaskWithTimeout(() => 5)()).toBe(5);
  await expect(createTaskWithTimeout(fail)()).rejects.toBe(error);
});

test('processes batches in order and stops at the first failure', async () => {
  const started: number[] = [];
  const work = processBatch([1, 2, 3, 4, 5], 2, async item => {
    started.push(item);
    if (item === 3) throw new Error('three');
  });
  await expect(work).rejects.toThrow('three');
  // Item 4 belongs to the same batch as 3 and has started before the failure is noticed. Item 5
  // would be in the next batch.
  expect(started).toEqual([1, 2, 3, 4]);
});

test('limitConcurrency starts the next task when any other ends', async () => {
  const run = limitConcurrency(2);
  const started: string[] = [];
  const start = (name: string, end: Promise<unknown>) =>
    run(() => {
      started.push(name);
      return end;
    });
  // Occupies one of the two places for good. The other tasks must share the second place, so the
  // test would hang if a failed or finished task did not free it.
  void start('endless', never);
  await expect(start('failing', Promise.reject(new Error('no')))).rejects.toThrow('no');
  await start('second', Promise.resolve());
  await start('third', Promise.resolve());
  expect(started).toEqual(['endless', 'failing', 'second', 'third']);
});

test('JobQueue runs jobs in order, ignores a job whose id is already queued, and continues after a failure', async () => {
  const queue = new JobQueue();
  const order: string[] = [];
  const job = (name: string, ms: number) => async () => {
    await sleepFor(ms);
    order.push(name);
    return name;
  };
  // The first job takes longer than the last, so the final order shows that jobs wait for each
  // other.
  const first = queue.addWithId('1', job('first', 5));
  const failing = queue.add(() => {
    throw new Error('no');
  });
  const last = queue.add(job('last', 0));
  // While the id is queued, the caller gets the promise of the existing job, and "dropped" never
  // runs.
  expect(queue.addWithId('1', job('dropped', 0))).toBe(first);

  expect(await first).toBe('first');
  expect(queue.has('1')).toBe(false);
  await expect(failing).rejects.toThrow('no');
  await last;
  expect(order).toEqual(['first', 'last']);
});
