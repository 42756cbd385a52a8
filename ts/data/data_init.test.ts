/*
 * Checks how storage operations are run as jobs, using a main process that answers only when a
 * test tells it to. Each operation is recorded on arrival and stays open, so a test can choose the
 * order of the answers, let a call time out or look at the state during shutdown. The last test
 * needs no job and checks the conversion of records directly.
 */
import { beforeEach, expect, test } from 'vitest';
import { Handlers, type MainHandlers } from '../../runtime/channel/handlers';
import type { AppContract } from '../shared/contract';
import { setMainProcess } from '../shared/main_process';
import { channels } from './channels';
import { initData, shutdown } from './data_init';
import { cleanData } from './data_utils';
import { connectTo } from './testing/connect_database';

/** Jobs that have arrived at the main process. Each test decides when they are answered. */
let arrived: Array<{ operation: string; answer: (value: unknown) => void }>;

// `initData` also ends the shutdown state that an earlier test left behind. Without it, later
// operations would be rejected.
beforeEach(() => {
  arrived = [];
  const main: MainHandlers<AppContract, unknown> = new Handlers();
  main.handle('sql-channel', (_window, _id, operation) => {
    return new Promise(answer => arrived.push({ operation, answer }));
  });
  setMainProcess(connectTo(main));
  initData();
});

/**
 * Calls reach the handler asynchronously, so `arrived` must not be read right after a call.
 */
const waitForJobs = (count: number) => expect.poll(() => arrived.length).toBe(count);
const failure = (reason: string) => Promise.reject(new Error(reason));

test('two identical database calls at the same time each get their own result', async () => {
  const calls = [channels.getItemById('same'), channels.getItemById('same')];
  // Attached before any answer is given, so the failure of the second call is already handled when
  // it occurs.
  const outcomes = Promise.allSettled(calls);
  await waitForJobs(2);
  // Answers in reverse order, so results matched by order of arrival or by arguments would end up
  // with the wrong caller.
  arrived[1].answer(failure('disk is full'));
  arrived[0].answer({ id: 'same', value: 1 });
  const [first, second] = await outcomes;
  expect(first).toMatchObject({ value: { id: 'same', value: 1 } });
  expect(String((second as PromiseRejectedResult).reason)).toMatch(
    /^Error: Error received from SQL channel job \d+ \(getItemById\): .*disk is full/,
  );
});

test('shutdown waits for every running database operation, even if its caller has timed out', async () => {
  initData({ timeoutMs: 20 });
  // The caller gives up after 20 ms, but the job has no answer yet and still counts as running.
  await expect(channels.getAllItems()).rejects.toThrow(/job \d+ \(getAllItems\) timed out/);
  let isDrained = false;
  const drained = shutdown().then(() => {
    isDrained = true;
  });
  // Rejected before it is sent, so `arrived[0]` is still the job that timed out.
  await expect(channels.getAllItems()).rejects.toThrow('application is shutting down');
  expect(isDrained).toBe(false);
  arrived[0].answer([]);
  await drained;
});

test('once the database is being closed, rejects all operations except its deletion', async () => {
  // `close` marks the page as shutting down as soon as it is called, without waiting for an
  // answer. The calls after it already see that state.
  const ending = [channels.close(), channels.removeDB()];
  await expect(channels.getItemById('any')).rejects.toThrow(
    'Rejecting SQL channel job (getItemById); application is shutting down',
  );
  await waitForJobs(2);
  expect(arrived.map(({ operation }) => operation)).toEqual(['close', 'removeDB']);
  for (const { answer } of arrived) answer(undefined);
  await Promise.all(ending);
});

test('before saving a record, turns booleans into 0 and 1, leaves out functions and refuses bigints', () => {
  const bytes = Uint8Array.of(0, 1);
  const record = {
    yes: true,
    list: [true, { no: false }, 'text'],
    nested: { no: false, nothing: null, missing: undefined },
    long: { toNumber: () => 42 },
    run() {},
    file: { name: 'a.png', path: '/a.png', size: 1, type: 'image/png', lastModified: 2 },
    bytes,
  };
  // The strict comparison tells an absent member from one that is undefined: `run` must be gone,
  // but `missing` must remain. The boolean directly in the list stays true, while the one inside
  // an object in the list becomes 0.
  expect(cleanData(record)).toStrictEqual({
    yes: 1,
    list: [true, { no: 0 }, 'text'],
    nested: { no: 0, nothing: null, missing: undefined },
    long: 42,
    file: { name: 'a.png', path: '/a.png', size: 1, type: 'image/png' },
    bytes,
  });
  // The bigint lies one level down, so this also shows that nested objects are checked.
  expect(() => cleanData({ nested: { count: 1n } })).toThrow('bigints are not supported');
});
