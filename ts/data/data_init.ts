/**
 * Sends storage operations to the main process as jobs. Before the page closes, `shutdown` waits for the
 * results of all jobs, even if their callers have given up waiting.
 */
import { getMainProcess } from '../shared/main_process';
import { SQL_OPERATIONS, type SqlOperationName } from '../shared/sql_operations';
import { DURATION } from '../util/constants';
import { log } from '../util/logger';
import { raceAgainstTime } from '../util/promise';
import { channels } from './channels';

const SQL_CHANNEL_KEY = 'sql-channel';
const DATABASE_UPDATE_TIMEOUT = 2 * DURATION.MINUTES;

/** Operations that are still allowed during shutdown. */
const ENDING_OPERATIONS: SqlOperationName[] = ['close', 'removeDB'];

type NamedChannel = 'erase-user-data' | 'cleanup-orphaned-attachments';

const jobs = new Set<number>();
let lastJobId = 0;
let isShuttingDown = false;
let drain: Promise<void> | null = null;
let finishDrain: (() => void) | null = null;
let timeoutMs: number = DATABASE_UPDATE_TIMEOUT;

/**
 * Creates the functions of `channels`, with which this page reads and writes the database. Call it once,
 * before the first operation.
 */
export function initData(options: { timeoutMs?: number } = {}): void {
  jobs.clear();
  isShuttingDown = false;
  drain = null;
  finishDrain = null;
  timeoutMs = options.timeoutMs ?? DATABASE_UPDATE_TIMEOUT;
  for (const name of Object.keys(SQL_OPERATIONS) as SqlOperationName[]) {
    Object.assign(channels, { [name]: (...args: unknown[]) => runJob(name, args) });
  }
}

/** Rejects new database operations, and waits until the running ones have ended. */
export function shutdown(): Promise<void> {
  if (drain) return drain;
  isShuttingDown = true;
  log.info(`data.shutdown: starting process. ${jobs.size} jobs outstanding`);
  if (jobs.size === 0) {
    log.info('data.shutdown: No outstanding jobs');
    return Promise.resolve();
  }
  drain = new Promise(resolve => {
    finishDrain = resolve;
  });
  return drain;
}

/** Asks the main process to delete files, and resolves when that is done. Also works after `shutdown`. */
export function callChannel(name: NamedChannel): Promise<void> {
  const makeError = () => new Error(`callChannel call to ${name} timed out`);
  return raceAgainstTime(getMainProcess().call(name), timeoutMs, makeError);
}

async function runJob(name: SqlOperationName, args: unknown[]): Promise<unknown> {
  if (isShuttingDown && !ENDING_OPERATIONS.includes(name)) {
    throw new Error(`Rejecting SQL channel job (${name}); application is shutting down`);
  }
  if (name === 'close' && !isShuttingDown) {
    log.debug('SQL channel job close() called, marking as shutting down');
    isShuttingDown = true;
  }
  const id = ++lastJobId;
  const makeError = () => new Error(`SQL channel job ${id} (${name}) timed out`);
  return raceAgainstTime(ask(id, name, args), timeoutMs, makeError);
}

async function ask(id: number, name: SqlOperationName, args: unknown[]): Promise<unknown> {
  const start = performance.now();
  jobs.add(id);
  try {
    return await getMainProcess().call(SQL_CHANNEL_KEY, id, name, args);
  } catch (error) {
    log.warn(
      `SQL channel job ${id} (${name}) failed in ${Math.round(performance.now() - start)}ms`,
    );
    const reason = error instanceof Error ? error.message : error;
    throw new Error(`Error received from SQL channel job ${id} (${name}): ${reason}`, {
      cause: error,
    });
  } finally {
    removeJob(id);
  }
}

function removeJob(id: number): void {
  jobs.delete(id);
  if (!finishDrain) return;
  log.info(`removeJob: _shutdownCallback and we still have ${jobs.size} jobs to run`);
  if (jobs.size > 0) return;
  log.info('data.shutdown: process complete');
  finishDrain();
  finishDrain = null;
}
