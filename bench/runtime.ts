/** Measures the desktop runtime, compared with an empty window of the same browser. */
import { spawn } from 'node:child_process';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { Connection, type Session } from '../runtime/browser/connection';
import { findBrowser } from '../runtime/browser/find_browser';
import { Targets } from '../runtime/browser/targets';
import { describeWindowStart } from '../runtime/browser/window_start';
import { type FixtureWindow, findBrowserProcess, startFixture } from '../runtime/testing/fixture';
import startDisplay from '../tests/display';
import { findMedian } from './measure';
import type { Row } from './row';

const STARTS = 3;
/**
 * The time of a single round trip is the average over this many.
 */
const ROUND_TRIPS = 500;
const BODIES = 5;
const SETTLED_MS = 2000;
/**
 * Each byte keeps the lowest 8 bits of the product: index 9 gives 279, stored as 23. The content
 * therefore varies instead of being all zeros.
 */
const BODY = new Uint8Array(10_000_000).map((_, index) => index * 31);

type Start = {
  /** Milliseconds from the browser's start to the first paint. */
  paint: number;
  /** Megabytes when idle. */
  memory: number;
};

/**
 * Source text that runs in the page. `buffered` also delivers a paint from before the observer
 * existed. Adding `timeOrigin` turns the page's relative time into milliseconds since 1970, which
 * can be compared with `Date.now()` in this process.
 */
const READ_FIRST_PAINT = `new Promise(resolve => new PerformanceObserver(list =>
  resolve(performance.timeOrigin + list.getEntries()[0].startTime)
).observe({ type: 'paint', buffered: true }))`;

export async function benchRuntime(): Promise<Row[]> {
  const stopDisplay = await startDisplay();
  try {
    return await measureAll();
  } finally {
    stopDisplay();
  }
}

async function measureAll(): Promise<Row[]> {
  const ours: Start[] = [];
  const empty: Start[] = [];
  let channel: Row[] = [];
  // Don't measure the very first start, because it reads the browser's files from the disk.
  await startEmptyWindow();
  for (let round = 0; round < STARTS; round++) {
    empty.push(await startEmptyWindow());
    ours.push(
      await startOurs(async window => {
        // Once is enough for the channel. `startOurs` calls this after it has read the memory, so
        // the large bodies don't count as idle memory.
        if (round === 0) channel = await measureChannel(window);
      }),
    );
  }
  return [
    compare('browser start to first paint', 'ms', ours, empty, ({ paint }) => paint),
    compare('memory of the idle browser', 'MB', ours, empty, ({ memory }) => memory),
    ...channel,
  ];
}

async function startOurs(use?: (window: FixtureWindow) => Promise<void>): Promise<Start> {
  const fixture = await startFixture();
  try {
    // The clock starts after the fixture is ready, so its preparation is not part of the time to
    // the first paint.
    const startedAt = Date.now();
    const window = await fixture.openWindow();
    const paint = (await window.call('run', `return ${READ_FIRST_PAINT}`)) as number;
    const memory = await measureMemory(await findBrowserProcess(fixture.profileFolder));
    await use?.(window);
    return { paint: paint - startedAt, memory };
  } finally {
    await fixture.stop();
  }
}

/** The baseline: starts the same browser without our runtime, with a page of one word. */
async function startEmptyWindow(): Promise<Start> {
  const folder = await mkdtemp(path.join(tmpdir(), 'empty-window-'));
  const start = describeWindowStart({ title: 'Empty', backgroundColor: '#000000' });
  // Chromium refuses to start as root with its sandbox. `getuid` doesn't exist on Windows, hence
  // the optional call.
  const sandbox = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const startedAt = Date.now();
  const browser = spawn(
    findBrowser(),
    [
      '--remote-debugging-pipe',
      '--no-first-run',
      `--user-data-dir=${folder}`,
      ...sandbox,
      ...start.flags,
    ],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] },
  );
  // Listens from the beginning, because an exit before the listener exists would be missed, and
  // the clean-up would wait forever.
  const ended = new Promise(resolve => browser.once('exit', resolve));
  // With `--remote-debugging-pipe`, the browser reads commands from file descriptor 3 and writes
  // its answers to 4. For us, the first is therefore the writable end.
  const connection = new Connection(browser.stdio[3] as Writable, browser.stdio[4] as Readable);
  try {
    const targets = new Targets(connection);
    // Registers the expected window before watching starts, so that a window that appears at once
    // is not missed.
    const opened = targets.expectWindow(start);
    await targets.watch();
    const paint = await readFirstPaint((await opened).session);
    return { paint: paint - startedAt, memory: await measureMemory(browser.pid as number) };
  } finally {
    // The order matters: ask the browser to close, wait for its exit, then delete the profile it
    // was writing to. The retries help if a file is still busy for a moment.
    connection.browser.sendIfOpen('Browser.close');
    await ended;
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}

/**
 * Asks the page again and again whether it has painted. A promise in the page might never resolve, because
 * the window replaces its empty first page.
 */
async function readFirstPaint(session: Session): Promise<number> {
  // Before the first paint there is no entry, so the sum is NaN. The protocol doesn't report NaN
  // in `value`, so the loop below sees no number and asks again.
  const expression = `performance.timeOrigin + performance.getEntriesByType('paint')[0]?.startTime`;
  for (;;) {
    // A request can fail while the page is being replaced. That counts as not painted yet.
    const answer = await session.send('Runtime.evaluate', { expression }).catch(() => undefined);
    const paint = answer?.result.value;
    if (typeof paint === 'number') return paint;
    await new Promise(resolve => setTimeout(resolve, 10));
  }
}

async function measureChannel(window: FixtureWindow): Promise<Row[]> {
  const roundTrip = await measure(ROUND_TRIPS, () => window.call('echo', 'text'));
  const toPage = await measure(BODIES, () => window.call('countBytes', BODY));
  // Creates the 10 MB in the page beforehand, so that the timed calls measure the transfer and not
  // the allocation.
  await window.call('run', 'globalThis.body = new Uint8Array(args[0])', BODY.length);
  const toMain = await measure(BODIES, () => window.call('run', 'return body'));
  return [
    { what: 'one channel round trip', ours: `${roundTrip.toFixed(2)} ms`, beside: '' },
    { what: '10 MB to the page', ours: `${toPage.toFixed()} ms`, beside: '' },
    { what: '10 MB to the main process', ours: `${toMain.toFixed()} ms`, beside: '' },
  ];
}

/**
 * Returns the average time of one call. The first call is not timed, so one-time preparations
 * don't distort the average.
 */
async function measure(rounds: number, action: () => Promise<unknown>): Promise<number> {
  await action();
  const startedAt = performance.now();
  for (let round = 0; round < rounds; round++) await action();
  return (performance.now() - startedAt) / rounds;
}

/** Returns the memory of the browser and all its processes. Shared memory counts once. */
async function measureMemory(browser: number): Promise<number> {
  // Gives the browser time to become idle after its start.
  await new Promise(resolve => setTimeout(resolve, SETTLED_MS));
  let kilobytes = 0;
  const processes = [browser];
  // The loop also visits the ids that are appended while it runs, so it walks down from the
  // browser to its children and their children.
  for (const id of processes) {
    const memory = await readFile(`/proc/${id}/smaps_rollup`, 'utf8');
    // Pss divides shared memory among the processes that use it: a page of 4 kB in two processes
    // adds 2 kB for each.
    kilobytes += Number(/^Pss:\s+(\d+)/m.exec(memory)?.[1]);
    const children = await readFile(`/proc/${id}/task/${id}/children`, 'utf8');
    processes.push(...children.split(' ').filter(Boolean).map(Number));
  }
  return kilobytes / 1024;
}

function compare(
  what: string,
  unit: string,
  ours: Start[],
  empty: Start[],
  read: (start: Start) => number,
): Row {
  // Takes the median of three starts for each side. The ratio uses the unrounded medians: 480 ms
  // against 400 ms gives 1.2.
  const [our, beside] = [ours, empty].map(starts => findMedian(starts.map(read)));
  const format = (value: number) => `${value.toFixed()} ${unit}`;
  return {
    what,
    ours: format(our),
    beside: `${format(beside)} (empty window)`,
    ratio: Number((our / beside).toFixed(2)),
    aim: 1.5,
  };
}
