/*
 * Tests `LogFile` with real files in a temporary folder and a clock that the tests move by hand.
 * The files get their real creation time, so moving `now` forward makes them look old. Each
 * `LogFile` opens its file at the first write, which lets a test prepare files, owners and
 * permissions beforehand. The pauses reported after failed writes are collected in `pauses`.
 */
import {
  chmodSync,
  chownSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DURATION } from '../../util/constants';
import { toLogLine } from '../../util/log_entry';
import { LogFile } from './log_file';

const NOBODY = 65_534;

let folder: string;
let path: string;
let now: number;
let pauses: number[];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'log-file-'));
  path = join(folder, 'main.log');
  now = Date.now();
  pauses = [];
});
afterEach(() => rmSync(folder, { recursive: true }));

const open = () =>
  new LogFile(
    path,
    (_error, pauseMs) => pauses.push(pauseMs),
    () => now,
  );
const write = (file: LogFile, msg: string) => file.write(toLogLine(30, msg));
const readMessages = (name: string): string[] =>
  readFileSync(join(folder, name), 'utf8')
    .split('\n')
    .filter(Boolean)
    .map(line => JSON.parse(line).msg);

/**
 * Each file contains its own name as its message, so a test can tell where its content has moved.
 */
function writeGenerations(): void {
  for (const name of ['main.log', 'main.log.1', 'main.log.2', 'main.log.3']) {
    writeFileSync(join(folder, name), `${JSON.stringify(toLogLine(30, name))}\n`);
  }
}

test('rotates a file after a day and deletes the oldest one', () => {
  writeGenerations();
  now += 23 * DURATION.HOURS;
  write(open(), 'still the old file');
  expect(readMessages('main.log')).toEqual(['main.log', 'still the old file']);

  now += DURATION.HOURS + DURATION.MINUTES;
  write(open(), 'first');
  expect(readMessages('main.log')).toEqual([
    '='.repeat(70),
    `${'='.repeat(28)} new log file ${'='.repeat(28)}`,
    '='.repeat(70),
    'first',
  ]);
  // The note is written before the files move, so it is the third line of the old file, after its
  // two messages.
  expect(readMessages('main.log.1')[2]).toBe(
    `[log]: removed nextPath during rotation: "${path}.3"`,
  );
  expect([readMessages('main.log.2'), readMessages('main.log.3')]).toEqual([
    ['main.log.1'],
    ['main.log.2'],
  ]);
});

test('rotates a full log file at once', () => {
  const file = open();
  const text = 'x'.repeat(1024 ** 2);
  for (let megabyte = 0; megabyte < 50; megabyte++) write(file, text);
  const sizes = readdirSync(folder).map(name => statSync(join(folder, name)).size / text.length);
  // The size is checked before each write, so a file is rotated once it holds 20 of the lines. Of
  // 50 lines, 10 are left for the current file. Rounding down removes the small excess from the
  // JSON around the text and from the notes.
  expect(sizes.map(Math.floor)).toEqual([10, 20, 20]);
});

test('continues a failed rotation later without losing a file', () => {
  writeGenerations();
  // Root may write to a folder despite its permissions, so the rotation would not fail. The test
  // therefore gives the files to another user and acts as that user for a while.
  const isRoot = process.geteuid?.() === 0;
  for (const name of isRoot ? ['', ...readdirSync(folder)] : []) {
    chownSync(join(folder, name), NOBODY, NOBODY);
  }
  rmSync(`${path}.3`);
  now += 25 * DURATION.HOURS;
  const file = open();
  if (isRoot) {
    process.seteuid?.(NOBODY);
  }
  try {
    // Without write permission for the folder files cannot be renamed, but lines can still be
    // appended to the existing file.
    chmodSync(folder, 0o555);
    write(file, 'refused');
    now += 12 * DURATION.SECONDS;
    write(file, 'refused again');
    chmodSync(folder, 0o755);
    // The folder is writable again, but no time has passed since the last attempt, so this line
    // still goes to the old file.
    write(file, 'too early to try again');
    now += 12 * DURATION.SECONDS;
    write(file, 'done');
  } finally {
    if (isRoot) {
      // The user applies to the whole process, so it has to be changed back even if a write
      // throws.
      process.seteuid?.(0);
    }
  }
  expect(readMessages('main.log.1')).toEqual([
    'main.log',
    '[log]: retrying rotation, retryCount=1',
    'refused',
    '[log]: retrying rotation, retryCount=2',
    'refused again',
    'too early to try again',
  ]);
  expect(readMessages('main.log').slice(3)).toEqual([
    '[log]: rotation succeeded after 2 retries',
    'done',
  ]);
  expect(readMessages('main.log.3')).toEqual(['main.log.2']);
  // A failed rotation does not count as a failed write, so logging never paused.
  expect(pauses).toEqual([]);
});

test.runIf(process.platform === 'linux')(
  'waits longer after each failed write on a full disk',
  () => {
    // Linux answers each write to this device with the error for a full disk.
    symlinkSync('/dev/full', path);
    now = statSync('/dev/full').birthtimeMs;
    const file = open();
    // The writes come at 0, 500, 1000, 2000 and 3000 ms. Those at 0, 1000 and 3000 fail and double
    // the pause; those at 500 and 2000 fall into a pause and are not tried.
    for (const wait of [0, 500, 500, 1000, 1000]) {
      now += wait;
      write(file, 'lost');
    }
    expect(pauses).toEqual([1000, 2000, 4000]);

    rmSync(path);
    now += 4000;
    write(file, 'there is room again');
    expect(readMessages('main.log')).toEqual(['there is room again']);
  },
);

test('starts a new line after an incomplete one from the last run', () => {
  writeFileSync(path, '{"level":30,"ti');
  write(open(), 'next');
  // The fragment stays as the first line, so the new entry is the second and can be parsed.
  expect(JSON.parse(readFileSync(path, 'utf8').split('\n')[1]).msg).toBe('next');
});
