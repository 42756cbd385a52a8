/*
 * Runs the vacuum manager on a real database with fake timers, so that intervals pass without
 * waiting. Each test sets the trigger it does not examine to `NEVER`, which leaves the other one
 * as the only cause of a vacuum.
 */
import type { Database } from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTemplateDatabase, type TemplateDatabase } from '../testing/template_database';
import { DBVacuumManager, type WindowFocus } from './db_vacuum_manager';

/**
 * About 12 days in milliseconds. Much larger values would not work, since Node.js replaces delays
 * above 2 ** 31 - 1 with 1 ms.
 */
const NEVER = 2 ** 30;

let template: TemplateDatabase;
let manager: DBVacuumManager;

beforeEach(async () => {
  template = await openTemplateDatabase();
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
  manager.cleanup();
  template.remove();
});

/** Creates about this many free pages by deleting long values. */
function freePages(db: Database, count: number) {
  // At a page size of 4096 bytes, two values of 3900 bytes do not fit on one page, so each row
  // takes its own.
  db.exec(`CREATE TABLE filler(value);
    WITH RECURSIVE counter(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM counter WHERE n < ${count})
    INSERT INTO filler SELECT zeroblob(3900) FROM counter;
    DROP TABLE filler;`);
}

function createWindows() {
  const listeners = { focus: [] as Array<() => void>, blur: [] as Array<() => void> };
  let isFocused = false;
  const subscribe = (list: Array<() => void>) => (listener: () => void) => {
    list.push(listener);
    return () => list.splice(list.indexOf(listener), 1);
  };
  const windows: WindowFocus = {
    onFocus: subscribe(listeners.focus),
    onBlur: subscribe(listeners.blur),
    hasFocusedWindow: () => isFocused,
  };
  const setFocused = (value: boolean) => {
    isFocused = value;
    for (const listener of listeners[value ? 'focus' : 'blur']) listener();
  };
  return { windows, setFocused, listeners };
}

test('at regular intervals, returns unused space of the database to the disk if there is a lot of it', () => {
  const timing = { vacuumIntervalMs: 1, periodicVacuumMs: 1, blurredTimeoutMs: NEVER };
  const { db } = template;
  manager = new DBVacuumManager(db, undefined, timing);
  freePages(db, 400);
  vi.advanceTimersByTime(50);
  // About 400 free pages are below the minimum of 500, so no vacuum starts.
  expect(manager.getPagesToVacuumCount()).toBeGreaterThan(300);

  const before = db.pragma('page_count', { simple: true }) as number;
  freePages(db, 1200);
  vi.advanceTimersByTime(50);
  // About 1200 free pages are above the minimum and go in portions of 500, 500 and 200. The 400
  // from before were reused by the new table, so the file ends up smaller than `before`.
  expect(manager.getPagesToVacuumCount()).toBe(0);
  expect(db.pragma('page_count', { simple: true })).toBeLessThan(before - 300);
});

test('returns unused space of the database to the disk while no window has the focus, and stops when a window gets the focus', () => {
  const timing = { vacuumIntervalMs: 20, periodicVacuumMs: NEVER, blurredTimeoutMs: 1 };
  const { windows, setFocused, listeners } = createWindows();
  manager = new DBVacuumManager(template.db, windows, timing);
  freePages(template.db, 2000);

  setFocused(false);
  setFocused(true);
  vi.advanceTimersByTime(1000);
  expect(manager.isVacuuming()).toBe(false);

  setFocused(false);
  vi.advanceTimersByTime(1);
  expect(manager.isVacuuming()).toBe(true);
  setFocused(true);
  vi.advanceTimersByTime(20);
  expect(manager.isVacuuming()).toBe(false);
  // The focus came before the first tick at 20 ms, so that tick stopped the vacuum without freeing
  // a page.
  expect(manager.getPagesToVacuumCount()).toBeGreaterThan(500);

  manager.cleanup();
  expect(listeners).toEqual({ focus: [], blur: [] });
});
