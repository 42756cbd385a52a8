import { afterEach, expect, test } from 'vitest';
import { type JobWorker, TimedOutError, WorkerInterface } from './worker_interface';
import { answerJobs } from './worker_jobs';

const ports: MessagePort[] = [];

afterEach(() => {
  for (const port of ports.splice(0)) port.close();
});

/** A worker in this thread, on a real message channel, which answers when it is told to. */
function connectWorker(timeout: number) {
  const answers = new Map<string, (result: unknown) => void>();
  const startWorker = () => {
    const { port1, port2 } = new MessageChannel();
    ports.push(port1);
    answerJobs(port2, { run: name => new Promise(resolve => answers.set(name, resolve)) });
    return Object.assign(port1, { terminate: () => port1.close() }) as JobWorker;
  };
  const answer = async (name: string, result: unknown) => {
    await expect.poll(() => answers.has(name)).toBe(true);
    answers.get(name)?.(result);
  };
  return { answer, workers: new WorkerInterface(startWorker, { timeout, restartPause: 10 }) };
}

test('a reply that comes after the time-out reaches nobody', async () => {
  const { answer, workers } = connectWorker(500);
  await expect(workers.callWorker('late')).rejects.toThrow(new TimedOutError(1, 'late'));
  const next = workers.callWorker('next');
  await answer('late', 'too late');
  await answer('next', 'in time');
  expect(await next).toBe('in time');
});

test('a worker that says nothing any more is started again', async () => {
  const { workers } = connectWorker(20);
  await expect(workers.callWorker('hang')).rejects.toThrow(TimedOutError);
  await expect.poll(() => ports.length).toBe(2);
});

test('a call waits for the next worker, even where that has to wait itself', async () => {
  const { answer, workers } = connectWorker(10_000);
  const die = () => ports.at(-1)?.dispatchEvent(new Event('error'));
  die();
  die();
  expect(ports).toHaveLength(2);
  const result = workers.callWorker('patient');
  await answer('patient', 'here I am');
  expect(await result).toBe('here I am');
});

test('what cannot be copied fails its own job only, whichever way it goes', async () => {
  const { answer, workers } = connectWorker(10_000);
  await expect(workers.callWorker('send', () => {})).rejects.toThrow('could not be cloned');
  const result = workers.callWorker('receive');
  await answer('receive', () => {});
  await expect(result).rejects.toThrow('could not be cloned');
});
