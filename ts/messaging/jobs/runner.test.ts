/*
 * Tests the job queue against a connected database and a fake clock. Each test sets `tryJob` to
 * decide how attempts end, moves the clock with `pass`, and compares `tried` with the attempts it
 * expects. Calling `load` again imitates a restart, because the new runner reads what the previous
 * one stored. A loaded runner stays idle until `startProcessing`, so tests can first fill or
 * inspect the queue.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { Storage } from '../../data/storage';
import { type ConnectedDatabase, connectDatabase } from '../../data/testing/connect_database';
import { publishIsOnline } from '../../network/onions/network_status';
import {
  type AddJobCheck,
  type JobInput,
  type JobRecord,
  makeJobRecord,
  PersistedJob,
  RunJobResult,
} from './job';
import { PersistedJobRunner } from './runner';

const { Success, RetryJobIfPossible, PermanentFailure } = RunJobResult;
const DELAY = 10_000;
const TIMEOUT = 5000;

let database: ConnectedDatabase;
let runner: PersistedJobRunner;
/**
 * Part of the name of the stored queue. It grows before each test, so no test loads jobs left
 * behind by another, although all share one database.
 */
let runnerType = 0;
/** `tryJob` is what each attempt does. `tried` has the identifiers of all attempts. */
let tryJob: () => Promise<RunJobResult>;
let tried: string[];

/**
 * The type 'Test' has to match the key that `load` passes to `loadJobsFromDb`. Otherwise stored
 * records would be dropped as unknown.
 */
class TestJob extends PersistedJob {
  constructor(input: JobInput) {
    super(
      makeJobRecord(input, {}, { jobType: 'Test', delayBetweenRetries: DELAY, maxAttempts: 3 }),
    );
  }
  protected run() {
    // Noted before `tryJob` is called, so attempts that never end are listed too.
    tried.push(this.persistedData.identifier);
    return tryJob();
  }
  addJobCheck(_waiting: JobRecord[]): AddJobCheck {
    return null;
  }
  getJobTimeoutMs = () => TIMEOUT;
}

class OnlyJob extends TestJob {
  override addJobCheck(waiting: JobRecord[]) {
    return this.addJobCheckSameTypePresent(waiting);
  }
}

beforeAll(async () => {
  database = await connectDatabase();
  await Storage.fetch();
});
beforeEach(async () => {
  // The planning interval, the time-outs and the due times depend on these functions, so they move
  // only with `pass`.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval'] });
  tried = [];
  tryJob = async () => Success;
  runnerType++;
  runner = await load();
});
afterEach(() => {
  // Not awaited, because some tests leave jobs that never end. Planning still stops at once,
  // before the wait begins.
  void runner.stopAndWaitCurrentJobs();
  vi.useRealTimers();
});
afterAll(() => database.remove());

/** Creates the runner again, as after a restart. */
async function load(workerCount?: number, needsNetwork?: boolean): Promise<PersistedJobRunner> {
  void runner?.stopAndWaitCurrentJobs();
  const loaded = new PersistedJobRunner(String(runnerType), workerCount, needsNetwork);
  await loaded.loadJobsFromDb({ Test: TestJob });
  return loaded;
}

const add = (input: JobInput = {}) => runner.addJob(new TestJob(input));
/**
 * Also lets pending promises continue, so `pass(0)` runs due jobs without moving the clock.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const idsOf = (records: JobRecord[]) => records.map(({ identifier }) => identifier);

test('restores the queue after a restart, sorted by due time and without unusable records', async () => {
  await add({ identifier: 'late', nextAttemptTimestamp: 1234 });
  await add({ identifier: 'first', nextAttemptTimestamp: 1 });
  await add({ identifier: 'second', nextAttemptTimestamp: 123, currentRetry: 1 });
  const item = `jobRunner-${runnerType}`;
  const stored = JSON.parse(Storage.get<string>(item)!);
  expect(idsOf(stored)).toEqual(['first', 'second', 'late']);
  // The first three have no job type, the fourth has no class, and the last has to be refused by
  // the constructor of the job.
  const useless = [null, 5, {}, { jobType: 'Unknown' }, { jobType: 'Test', maxAttempts: 0 }];
  // `reverse` changes `stored` itself. The second `reverse` below restores the sorted order, so
  // the comparison shows that loading sorts the records.
  await Storage.put(item, JSON.stringify([...stored.reverse(), ...useless]));
  runner = await load();
  expect(runner.getScheduledJobs()).toEqual(stored.reverse());
  await pass(2000);
  expect(tried).toEqual([]);
  runner.startProcessing();
  await pass(0);
  expect(tried).toEqual(['first', 'second', 'late']);
  expect(Storage.get(item)).toBe('[]');

  // Invalid JSON, JSON that is not an array, and a value that is not a string each give an empty
  // queue instead of an error.
  for (const broken of ['{', '{}', 7]) {
    await Storage.put(item, broken);
    expect((await load()).getScheduledJobs()).toEqual([]);
  }
});

test('repeats a failed job after its delay until no attempts are left', async () => {
  tryJob = async () => RetryJobIfPossible;
  runner.startProcessing();
  await add({ identifier: 'a' });
  await pass(0);
  expect(tried).toHaveLength(1);
  await pass(DELAY - 1000);
  expect(tried).toHaveLength(1);
  // The count of attempts survives the restart. The second attempt follows at 10 s and the third
  // at 20 s, where `currentRetry` 2 reaches the limit of `maxAttempts` - 1 and the job is deleted.
  runner = await load();
  expect(runner.getScheduledJobs()).toMatchObject([{ currentRetry: 1 }]);
  runner.startProcessing();
  tryJob = () => Promise.reject(new Error('no network'));
  await pass(1000 + DELAY);
  expect(tried).toHaveLength(3);
  expect(runner.getScheduledJobs()).toEqual([]);

  tryJob = async () => PermanentFailure;
  await add();
  await pass(0);
  expect(runner.getScheduledJobs()).toEqual([]);
});

test('a job that takes too long lets others run, but continues and is not started a second time', async () => {
  let end: (result: RunJobResult) => void = () => {};
  tryJob = () => new Promise(resolve => (end = resolve));
  runner.startProcessing();
  await add({ identifier: 'slow' });
  await add({ identifier: 'other' });
  tryJob = async () => Success;
  // The only worker becomes free when 'slow' times out at 5 s, and then takes 'other'.
  await pass(TIMEOUT);
  expect(tried).toEqual(['slow', 'other']);
  // 'slow' is due again at 15 s, and the clock is now at 16 s. The runner waits for the attempt
  // that is still going on, so `tried` doesn't grow.
  await pass(DELAY + 1000);
  expect(runner.getCurrentJobIdentifiers()).toEqual(['slow']);
  end(Success);
  await pass(0);
  expect(runner.getScheduledJobs()).toEqual([]);
  expect(tried).toEqual(['slow', 'other']);
});

test('refuses a job while an equal one is waiting, but not while it is running', async () => {
  let end: (result: RunJobResult) => void = () => {};
  tryJob = () => new Promise(resolve => (end = resolve));
  const addOnly = (identifier: string) => runner.addJob(new OnlyJob({ identifier }));
  expect(await addOnly('a')).toBe('job_added');
  expect(await addOnly('a')).toBe('identifier_exists');
  expect(await addOnly('b')).toBe('type_exists');
  runner.startProcessing();
  // The running 'a' no longer counts as waiting, so an equal job may be queued behind it.
  expect(await addOnly('a')).toBe('job_added');
  expect(tried).toEqual(['a']);
  end(Success);
  await pass(0);
  expect(tried).toEqual(['a', 'a']);
  // Called while the second 'a' is running, hence 'await'. Its result is still handled after the
  // stop, which empties the queue.
  const waited = runner.stopAndWaitCurrentJobs();
  end(Success);
  expect(await waited).toBe('await');
  await pass(0);
  expect(runner.getScheduledJobs()).toEqual([]);
});

test('runs jobs in time after the clock was set back', async () => {
  // A due time an hour ahead looks the same as a clock that was set back. The runner checks only
  // the first waiting job, so this one gets its turn after 'soon'.
  await add({ nextAttemptTimestamp: Date.now() + 3_600_000 });
  await add({ identifier: 'soon', nextAttemptTimestamp: Date.now() + DELAY });
  runner.startProcessing();
  await pass(DELAY + 1000);
  expect(tried).toHaveLength(2);
});

test('if the application ends during a task, the job that was stored to finish the task runs at the next start', async () => {
  const unfinished = () => new Promise<void>(() => {});
  runner.startProcessing();
  await runner.guard(new TestJob({ identifier: 'done' }), async () => {});
  void runner.guard(new TestJob({ identifier: 'guarded' }), unfinished);
  void runner.addPreparedJob(new TestJob({ identifier: 'prepared' }), unfinished);
  await pass(DELAY);
  // Both jobs are due but held. The held identifiers exist only in memory, so the next runner
  // starts the jobs.
  expect(tried).toEqual([]);
  runner = await load();
  runner.startProcessing();
  await pass(DELAY);
  expect(tried).toEqual(['guarded', 'prepared']);
});

test('jobs that need the network wait for it, and attempts during which the network is lost do not count', async () => {
  publishIsOnline(false);
  runner = await load(1, true);
  runner.startProcessing();
  // With a single attempt allowed, a failure that counted would delete the job. It must survive
  // the one below, during which the network is lost.
  await add({ maxAttempts: 1 });
  await pass(DELAY);
  expect(tried).toHaveLength(0);
  tryJob = async () => {
    publishIsOnline(false);
    return RetryJobIfPossible;
  };
  publishIsOnline(true);
  await pass(DELAY);
  expect(tried).toHaveLength(1);
  tryJob = async () => Success;
  publishIsOnline(true);
  await pass(DELAY);
  expect(tried).toHaveLength(2);
  expect(runner.getScheduledJobs()).toEqual([]);
});

test('work that is started before the stored jobs are loaded waits for them', async () => {
  // Not created with `load`, so `loaded` is still pending and `addJob` would throw.
  const early = new PersistedJobRunner('early');
  const done: string[] = [];
  const guarded = early.guard(new TestJob({}), async () => void done.push('guarded'));
  const prepared = early.addPreparedJob(new TestJob({}), async () => void done.push('prepared'));
  await pass(0);
  expect(done).toEqual([]);
  await early.loadJobsFromDb({ Test: TestJob });
  await Promise.all([guarded, prepared]);
  expect(done.sort()).toEqual(['guarded', 'prepared']);
});

test('runs as many jobs in parallel as there are workers', async () => {
  runner = await load(4);
  // These attempts never end, so four jobs keep all workers busy and two stay waiting.
  tryJob = () => new Promise(() => {});
  for (let i = 0; i < 6; i++) await add();
  runner.startProcessing();
  await pass(0);
  expect(runner.getCurrentJobs()).toHaveLength(4);
});
