/*
 * Runs the clean-up and the export against real files in a temporary folder, which is created
 * before each test and deleted after it. `put` writes files whose lines mostly come from `line`,
 * and the tests compare what is left in the folder or in the exported file. The dialogs and the
 * page are replaced by plain functions in `desk`, so failures can be set off one at a time.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { toLogLine } from '../../util/log_entry';
import { cleanLogs } from './clean_logs';
import { exportLogs } from './export_logs';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'stored-logs-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Without a message, the time itself becomes the message, so two lines with different times never
 * look alike in an expectation.
 */
const line = (time: string, msg = time) => JSON.stringify(toLogLine(30, msg, new Date(time)));
const put = (name: string, ...lines: string[]) =>
  writeFileSync(join(folder, name), lines.map(text => `${text}\n`).join(''));

test('the clean-up deletes log lines that are older than three days', () => {
  const cutOff = '2030-05-07T00:00:00.000Z';
  const old = line('2030-05-06T23:59:59.999Z');
  const recent = line('2030-05-08T00:00:00.000Z');
  // The clean-up first reads only the beginning and the end of a file. This line is longer than these parts.
  const long = line('2030-05-09T00:00:00.000Z', 'x'.repeat(200_000));
  // The file begins with a recent line, so it stays as it is, even though an older line follows.
  put('main.log', recent, old);
  // Loses its old line and the one that can't be parsed. The line exactly at the cut-off stays.
  put('main.log.1', old, line(cutOff), 'no log line', long);
  // Disappears as a whole, because nothing in it is later than the cut-off.
  put('main.log.2', old, line(cutOff));
  put('notes.txt', 'something else');
  mkdirSync(join(folder, 'folder'));

  cleanLogs(folder, new Date('2030-05-10T15:00:00Z'));

  expect(readdirSync(folder)).toEqual(['folder', 'main.log', 'main.log.1']);
  expect(readFileSync(join(folder, 'main.log'), 'utf8')).toBe(`${recent}\n${old}\n`);
  expect(readFileSync(join(folder, 'main.log.1'), 'utf8')).toBe(`${line(cutOff)}\n${long}\n`);
});

test('exports the lines of all files in order of time, and tells the user if the file cannot be written', async () => {
  put(
    'main.log',
    line('2030-05-07T00:00:01.000Z', 'one'),
    line('2030-05-07T00:00:03.000Z', 'three'),
  );
  // The second line lacks a time and a message, so it must not appear in the export.
  put('app.log', line('2030-05-07T00:00:02.000Z', 'two'), '{"level":31}');
  const target = join(folder, 'out.txt');
  const showFailure = vi.fn();
  const desk = {
    desktopPath: '/desk',
    showFailure,
    chooseFile: async ({ defaultPath }: { defaultPath: string }) => {
      expect(defaultPath).toMatch(
        /^\/desk\/vessa_debug_\d{4}-\d\d-\d\dT\d\d_\d\d_\d\d\.\d{3}Z\.txt$/,
      );
      return target;
    },
  };
  // Has the earliest time of all but is expected last, because the page's lines follow in a block
  // of their own and are not sorted in.
  const about = toLogLine(50, 'about', new Date(0));

  await exportLogs(folder, { ...desk, askMainWindow: async () => [about] });
  const lines = readFileSync(target, 'utf8').split('\n');
  // This entry is sorted like the others. It comes first because the test entries lie in 2030.
  expect(lines[0]).toMatch(/^INFO {2}\S+ Loaded this list of log files .*: app.log, main.log$/);
  expect(lines.slice(1)).toEqual([
    'INFO  2030-05-07T00:00:01.000Z one',
    'INFO  2030-05-07T00:00:02.000Z two',
    'INFO  2030-05-07T00:00:03.000Z three',
    '',
    'ERROR 1970-01-01T00:00:00.000Z about',
  ]);

  // The target is in the log folder itself, so a leftover would be read as one more log file by
  // the next export.
  rmSync(target);
  const askMainWindow = () => Promise.reject(new Error('gone'));
  await exportLogs(folder, { ...desk, askMainWindow });
  expect(readFileSync(target, 'utf8')).toMatch(/three$/);

  rmSync(target);
  await exportLogs(folder, { ...desk, askMainWindow, chooseFile: async () => null });
  expect(existsSync(target)).toBe(false);
  expect(showFailure).not.toHaveBeenCalled();

  // The parent folder doesn't exist, so writing fails. The export must still resolve and report
  // the failure once.
  const chooseFile = async () => join(folder, 'missing', 'out.txt');
  await exportLogs(folder, { ...desk, askMainWindow, chooseFile });
  expect(showFailure).toHaveBeenCalledOnce();
});
