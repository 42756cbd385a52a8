/** Measures the time from the start of the program until the main window has an answer from the database. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { findBrowser } from '../runtime/browser/find_browser';
import { connectToBrowser, findFirstPage, startApplication } from '../tests/application';
import startDisplay from '../tests/display';
import { saveMessages } from '../ts/node/database/calls/save_messages';
import { close, initializeSql } from '../ts/node/database/lifecycle';
import { assertGlobalInstance } from '../ts/node/database/sql_instance';
import type { StoredMessage } from '../ts/shared/sql_operations';
import type { Row } from './row';

const ROUNDS = 5;
/**
 * The database is filled up to this size before the measurements.
 */
const LARGE_BYTES = 200e6;
/**
 * 16 digits repeated 4 times make 64 hexadecimal digits, or 32 bytes.
 */
const KEY = '0123456789abcdef'.repeat(4);
const MESSAGE_LETTERS = 1500;

/**
 * Compares four kinds of start: a bare browser window, a new folder, a folder with an empty
 * database and one with a large database. The large one is compared with the empty one, so that
 * its ratio shows what the amount of data costs.
 */
export async function benchStart(): Promise<Row[]> {
  const stopDisplay = await startDisplay();
  const [emptyHome, largeHome] = [await makeHome(), await makeHome()];
  try {
    // This start is not timed. It creates the database, so that the later starts in this folder
    // find an existing one.
    await startAgain(emptyHome);
    await fillDatabase(largeHome);
    // The results come back in the order of the functions, so both lists must be changed together.
    const [bare, first, empty, large] = await measure([
      startBareWindow,
      startWithFreshFolder,
      () => startAgain(emptyHome),
      () => startAgain(largeHome),
    ]);
    return [
      row('first start, which creates the database', first, 'a bare browser window', bare),
      row('start with an empty database', empty, 'a bare browser window', bare),
      row('start with a database of 200 MB', large, 'with an empty one', empty),
    ];
  } finally {
    for (const home of [emptyHome, largeHome]) await rm(home, { recursive: true });
    stopDisplay();
  }
}

/**
 * Returns the shortest time of each function, in milliseconds. Calls them in turns, so that a busy moment
 * slows down all of them.
 */
async function measure(runs: Array<() => Promise<number>>): Promise<number[]> {
  const best = runs.map(() => Number.POSITIVE_INFINITY);
  for (let round = 0; round < ROUNDS; round++) {
    // Waits for each run before the next, because two programs starting at once would slow each
    // other down.
    for (const [i, run] of runs.entries()) best[i] = Math.min(best[i], await run());
  }
  return best;
}

function makeHome(): Promise<string> {
  return mkdtemp(path.join(tmpdir(), 'zelto-bench-'));
}

/**
 * Uses a new folder for each call, so that creating the database is part of every first start.
 * Making and deleting the folder is not timed, because `startAgain` has its own clock.
 */
async function startWithFreshFolder(): Promise<number> {
  const home = await makeHome();
  const time = await startAgain(home);
  await rm(home, { recursive: true });
  return time;
}

async function startAgain(home: string): Promise<number> {
  const start = performance.now();
  const application = await startApplication({ home });
  const page = await application.findPage('background');
  // Make any call that needs the database, and wait for its answer. This call works on every screen.
  await page.evaluate('onTryPassword("")');
  // The clock stops before the application ends, so shutting down is not counted. Still, the
  // function waits for the end, because the caller may delete the folder or start in it again.
  const time = performance.now() - start;
  await application.end();
  return time;
}

/**
 * The yardstick for starting: the browser alone, with a page that holds just a title. It gets an
 * empty profile each time.
 */
async function startBareWindow(): Promise<number> {
  const profile = await makeHome();
  const start = performance.now();
  const flags = ['--app=data:text/html,<title>Bare</title>', '--incognito', '--no-first-run'];
  if (process.getuid?.() === 0) flags.push('--no-sandbox');
  // Port 0 lets the browser choose a free port. Chromium writes the number into its profile
  // folder, which is why the folder is enough to connect.
  const child = spawn(
    findBrowser(),
    [...flags, `--user-data-dir=${profile}`, '--remote-debugging-port=0'],
    { stdio: 'ignore' },
  );
  const browser = await connectToBrowser(profile);
  // The counterpart of the database call in `startAgain`: the time ends when the page has
  // answered.
  await (await findFirstPage(browser)).evaluate(() => 1);
  const time = performance.now() - start;
  await browser.close();
  child.kill();
  await once(child, 'exit');
  await rm(profile, { recursive: true, maxRetries: 5 });
  return time;
}

/**
 * Prepares a folder that looks as if the application had already been used. The key in the
 * configuration must be the one that encrypts the database, or the application could not open it.
 */
async function fillDatabase(home: string): Promise<void> {
  const configDir = path.join(home, 'ZeltoApp-development-test-integration');
  await mkdir(configDir);
  await writeFile(path.join(configDir, 'config.json'), JSON.stringify({ key: KEY }));
  await initializeSql({ configDir, key: KEY });
  const db = assertGlobalInstance();
  const readPragma = (name: string) => db.pragma(name, { simple: true }) as number;
  // Pages times page size is the size in bytes. With pages of 4,096 bytes, 48,828 pages are still
  // too few and 48,829 are enough. The check comes before each batch of 1,000, so the result is
  // somewhat larger than the limit.
  for (let batch = 0; readPragma('page_count') * readPragma('page_size') < LARGE_BYTES; batch++) {
    saveMessages(Array.from({ length: 1000 }, (_, i) => makeMessage(1000 * batch + i)));
  }
  // Closes our connection before the application opens the same file.
  close();
}

function makeMessage(number: number): StoredMessage {
  let body = '';
  // Adds random words of at most 4 letters and digits plus a space, so a body has 1,500 to 1,504
  // characters.
  while (body.length < MESSAGE_LETTERS) body += `${Math.floor(Math.random() * 1e5).toString(36)} `;
  const sent_at = 1_700_000_000_000 + number * 1000;
  // Spreads the messages over 100 conversations. Number 1234 belongs to the one that ends in 34,
  // after `05` and 62 zeros.
  const conversationId = `05${String(number % 100).padStart(64, '0')}`;
  return { id: `message-${number}`, conversationId, type: 'incoming', body, sent_at };
}

/**
 * The ratio is computed from the unrounded times: 1,200 ms against 800 ms gives 1.5. These rows
 * set no aim.
 */
function row(what: string, ours: number, besideWhat: string, beside: number): Row {
  const ratio = Number((ours / beside).toFixed(2));
  return {
    what,
    ours: `${ours.toFixed()} ms`,
    beside: `${beside.toFixed()} ms (${besideWhat})`,
    ratio,
  };
}
