/*
 * Tests the main process's logging from the console down to the files in the `logs` folder. The
 * console is taken over before the log files are set up, and its own functions are put back at the
 * end.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { log } from '../../util/logger';
import { initializeMainProcessLogger, takeOverConsole } from './main_logger';

const userDataPath = mkdtempSync(join(tmpdir(), 'main-logger-'));
const ownConsole = { ...console };
afterAll(() => {
  Object.assign(console, ownConsole);
  rmSync(userDataPath, { recursive: true });
});

const read = (name: string) => readFileSync(join(userDataPath, 'logs', name), 'utf8');

test('writes both log files, and creates them again after they were deleted', () => {
  takeOverConsole();
  console.log('before there is a file');
  const logs = initializeMainProcessLogger(userDataPath);

  console.warn('from 10.0.0.1', { password: 'x' });
  log.debug('not asked for');
  // The pattern covers the whole file, so neither the earlier console line nor the debug line may
  // be in it.
  expect(read('main.log')).toMatch(
    /^\{"level":40,"time":"[-\d]+T[:.\d]+Z","msg":"from \[REDACTED\] \{\\"password\\":\\"\[REDACTED\]\\"\}"\}\n$/,
  );

  const line = { level: 30, time: '2030-05-07T00:00:01.000Z', msg: 'page' };
  // The second line has an unknown level, 31, and must be dropped.
  logs.writePageLines([line, { ...line, level: 31 }]);
  expect(read('app.log')).toBe(`${JSON.stringify(line)}\n`);

  // The files are read after the call, so the number is the size of what remains. After the call
  // with false nothing is left.
  expect(logs.deleteAllLogs(true)).toBe(read('main.log').length + read('app.log').length);
  expect(logs.deleteAllLogs(false)).toBe(0);
  expect(() => logs.deleteAllLogs('true' as never)).toThrow('excepted boolean for keepCurrent');
  console.error('after');
  expect(JSON.parse(read('main.log')).msg).toBe('after');
});
