/** Reads the files in the log folder. */
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { Errors } from '../../util/describe_error';
import type { LogLine } from '../../util/log_entry';
import { isLogEntry, LogLevel, toLogLine } from '../../util/log_entry';
import { log } from '../../util/logger';

/**
 * Applied after sorting, so the oldest entries are dropped, whichever file they are in.
 */
const MAX_LOG_LINES_MERGED_EXPORT = 1_000_000;

/** Returns the names of the files in the log folder. */
export function listLogFiles(folder: string): string[] {
  return readdirSync(folder, { withFileTypes: true })
    .filter(entry => !entry.isDirectory())
    .map(entry => entry.name);
}

/**
 * Skips empty and invalid lines, but throws if the file itself can't be read.
 */
export function readLogFile(path: string): LogLine[] {
  return readFileSync(path, 'utf8')
    .split(/\r?\n/)
    .flatMap(line => (line ? parseLogLine(path, line) : []));
}

/** Returns the newest entries of all files, sorted by time. */
export function readLogFolder(folder: string): LogLine[] {
  const names = listLogFiles(folder);
  const entries = names.flatMap(name => readLogFile(join(folder, name)));
  const listing = `Loaded this list of log files from logPath: ${names.join(', ')}`;
  // Added before sorting and cutting, so it takes its place by time and counts towards the
  // maximum.
  entries.push(toLogLine(LogLevel.Info, listing));
  // Times are compared as text, which gives the order of time as long as all have the same ISO
  // format. Entries with equal times keep the order in which they were read.
  return entries
    .sort((a, b) => (a.time < b.time ? -1 : Number(a.time > b.time)))
    .slice(-MAX_LOG_LINES_MERGED_EXPORT);
}

export function deleteLogFiles(folder: string, shouldKeepCurrent: boolean): void {
  // ".log." matches only rotated files such as main.log.1, while ".log" matches main.log as well.
  const pattern = shouldKeepCurrent ? '.log.' : '.log';
  // The first error ends the loop and is only logged, so later files may remain although the
  // caller sees no failure.
  try {
    for (const name of listLogFiles(folder).filter(file => file.includes(pattern))) {
      rmSync(join(folder, name), { force: true });
      console.info(`removed log file: "${join(folder, name)}"`);
    }
  } catch (error) {
    log.error(`deleteAllLogs: Error reading directory or files: ${Errors.toString(error)}`);
  }
}

export function resetLogFolder(folder: string): void {
  deleteLogFiles(folder, false);
  mkdirSync(folder, { recursive: true });
}

/** Returns the size of all log files in bytes. */
export function measureLogFolder(folder: string): number {
  // If the size of one file can't be read, the result is 0 and not the sum so far.
  try {
    return listLogFiles(folder)
      .filter(name => name.includes('.log'))
      .reduce((sum, name) => sum + statSync(join(folder, name)).size, 0);
  } catch (error) {
    log.error(`fetchLogsStorageUsed: Error reading directory or files: ${Errors.toString(error)}`);
    return 0;
  }
}

/**
 * Returns a list with one entry or none, so that `flatMap` drops bad lines and one damaged line
 * doesn't spoil the whole file.
 */
function parseLogLine(path: string, line: string): LogLine[] {
  try {
    // Valid JSON can still fail here: taking fields from `null` throws, which the catch below
    // treats like a syntax error. Other fields of the line are dropped.
    const { level, time, msg } = JSON.parse(line);
    const entry = { level, time, msg };
    if (isLogEntry(entry)) return [entry];
    log.warn(`fetchLog: entry is not a valid log entry: ${line.length} characters in ${path}`);
  } catch (error) {
    log.warn(`fetchLog: json parse failed in file "${path}" with ${Errors.toString(error)}`);
  }
  return [];
}
