/*
 * Checks how `WorkerInterface` handles late replies, silence, death and values that can't be
 * copied, with the real `answerJobs` at the other end of a channel. Tests post jobs through
 * `workers` and release them by name through `answer`.
 */
import { afterEach, expect, test } from 'vitest';
import { type JobWorker, TimedOutError, WorkerInterface } from './worker_interface';
import { answerJobs } from './worker_jobs';

/**
 * Holds one port for each started worker, so the length counts the starts.
 */
const ports: MessagePort[] = [];

afterEach(() => {
  for (const port of ports.splice(0)) port.close();
});

/** Simulates a worker on a real message channel. The test decides when it replies. */
function connectWorker(timeout: number) {
  const answers = new Map<string, (result: unknown) => void>();
  const startWorker = () => {
    const { port1, port2 } = new MessageChannel();
    ports.push(port1);
    answerJobs(port2, { run: name => new Promise(resolve => answers.set(name, resolve)) });
    return Object.assign(port1, { terminate: () => port1.close() }) as JobWorker;
  };
  const answer = async (name: string, result: unknown) => {
    // The request arrives asynchronously; without this wait, the optional call below could
    // silently do nothing.
    await expect.poll(() => answers.has(name)).toBe(true);
    answers.get(name)?.(result);
  };
  return { answer, workers: new WorkerInterface(startWorker, { timeout, restartPause: 10 }) };
}

test('ignores a reply after the time-out', async () => {
  const { answer, workers } = connectWorker(500);
  await expect(workers.callWorker('late')).rejects.toThrow(new TimedOutError(1, 'late'));
  const next = workers.callWorker('next');
  await answer('late', 'too late');
  await answer('next', 'in time');
  expect(await next).toBe('in time');
});

test('restarts a worker that no longer replies', async () => {
  const { workers } = connectWorker(20);
  await expect(workers.callWorker('hang')).rejects.toThrow(TimedOutError);
  // The call fails after 20 ms; after 20 ms more without any reply, the worker is replaced, which
  // opens the second port.
  await expect.poll(() => ports.length).toBe(2);
});

test('after a worker has died, calls wait for the next one, even if its start is delayed', async () => {
  const { answer, workers } = connectWorker(10_000);
  const die = () => ports.at(-1)?.dispatchEvent(new Event('error'));
  die();
  // The first death restarts at once. This one follows within a minute, so the third worker starts
  // only after 10 ms, and the call below is queued.
  die();
  expect(ports).toHaveLength(2);
  const result = workers.callWorker('patient');
  await answer('patient', 'here I am');
  expect(await result).toBe('here I am');
});

test('rejects only the job whose arguments or result cannot be copied', async () => {
  const { answer, workers } = connectWorker(10_000);
  await expect(workers.callWorker('send', () => {})).rejects.toThrow('could not be cloned');
  const result = workers.callWorker('receive');
  // Here `postMessage` throws on the worker's side, where `answerJobs` catches it and replies with
  // the error text.
  await answer('receive', () => {});
  await expect(result).rejects.toThrow('could not be cloned');
});
