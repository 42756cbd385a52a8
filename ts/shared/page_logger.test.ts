import { afterAll, expect, test } from 'vitest';
import type { LogLine } from '../util/log_entry';
import { log } from '../util/logger';
import { TimedLog } from '../util/timed_log';
import { toLocation, windowErrorFilters } from '../util/window_errors';
import type { StartRecord } from './contract';
import { initializeRendererProcessLogger } from './page_logger';
import { setStartRecord } from './start_record';

const ownLog = console.log;
const echoed: unknown[][] = [];
const lines: LogLine[] = [];
let exits = 0;

Object.assign(globalThis, { window: new EventTarget() });
console.log = (...args) => echoed.push(args);
afterAll(() => {
  console.log = ownLog;
  setStartRecord(undefined);
});

const takeMessages = async () => {
  await Promise.resolve();
  return lines.splice(0).map(({ level, msg }) => `${level} ${msg}`);
};

test('shows log lines unchanged in the console and removes private data before sending them', async () => {
  log.info('before the start');
  // Set the start record only now, after the logger's module has loaded, as in a real page.
  setStartRecord({ rootPath: '/opt/app' } as StartRecord);
  initializeRendererProcessLogger({
    sendLines: sent => lines.push(...sent),
    forceExit: () => exits++,
    exportLogs: () => {},
    deleteAllLogs: async () => 0,
  });
  console.log('from', '10.0.0.1', '/opt/app/a.js');
  window.log.debug('only shown');
  expect(await takeMessages()).toEqual(['30 from [REDACTED] [REDACTED]/a.js']);
  expect(echoed).toEqual([
    ['INFO ', expect.any(String), 'from', '10.0.0.1', '/opt/app/a.js'],
    ['DEBUG', expect.any(String), 'only shown'],
  ]);
});

test('logs uncaught errors, except those of scripts that are to be ignored', async () => {
  const raise = (error: Error, source = 'https://host/map.js') =>
    window.onerror?.(error.message, source, 3, 0, error);
  const error = new Error('broken');
  error.stack = 'Error: broken';

  expect(raise(error)).toBe(false);
  windowErrorFilters.add('map.js');
  expect(raise(error)).toBe(true);
  windowErrorFilters.remove('map.js');
  raise(Object.assign(new Error(), { stack: 'Error: write EPIPE\n' }));
  expect(exits).toBe(1);
  window.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason: 'why' }));

  expect(await takeMessages()).toEqual([
    '50 Top-level unhandled error: Error: broken (@ https://host/map.js:3)',
    '50 Top-level unhandled promise rejection: why',
  ]);
  expect(toLocation('no place')).toBe('(@ unknown)');
});

test('TimedLog adds to each line the time since the log was created', async () => {
  let now = 0;
  const timedLog = new TimedLog(() => now);
  for (const ms of [999, 1001, 1100, 2000]) {
    now = ms;
    timedLog.info('took {time}', 5);
  }
  timedLog.warn('done');
  expect(await takeMessages()).toEqual([
    '30 took 999ms 5',
    '30 took 1.001s 5',
    '30 took 1.1s 5',
    '30 took 2s 5',
    '40 done : 2s',
  ]);
});
