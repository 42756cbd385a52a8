/**
 * Writes the log of a page. Shows each line in the console, removes private data from it and sends it to the
 * main process, which writes the log files.
 */

import { DURATION } from '../util/constants';
import { Errors } from '../util/describe_error';
import { isUnitTest } from '../util/env_vars';
import { readEnvironment } from '../util/environment';
import type { LogLine } from '../util/log_entry';
import { getLevelPrefix, LogLevel, toLogLine } from '../util/log_entry';
import { cleanArgs, log, setLogAtLevel } from '../util/logger';
import { prepareRedaction } from '../util/privacy';
import { timeout } from '../util/promise';
import { handleWindowError } from '../util/window_errors';
import { getStartRecord } from './start_record';

/** The functions of the main process that the page's log uses. */
interface LogKeeper {
  sendLines: (lines: LogLine[]) => void;
  forceExit: () => void;
  exportLogs: () => unknown;
  deleteAllLogs: (shouldKeepCurrent: boolean) => Promise<number>;
}

let keeper: LogKeeper | undefined;
let waitingLines: LogLine[] = [];

export function initializeRendererProcessLogger(logKeeper: LogKeeper): void {
  if (keeper) throw new Error('Already called initialize!');
  keeper = logKeeper;
  prepareRedaction(getStartRecord()?.rootPath, globalThis.location?.origin);

  const echo = console.log.bind(console);
  const threshold = readEnvironment('VESSA_DEBUG') ? LogLevel.Debug : LogLevel.Info;
  setLogAtLevel((level, ...args) => {
    echo(getLevelPrefix(level), new Date().toISOString(), ...args);
    if (level >= threshold) {
      sendSoon(toLogLine(level, cleanArgs(args)));
    }
  });
  window.log = log;
  if (!isUnitTest()) {
    console.log = log.info;
  }
  window.onerror = (...details) => handleWindowError(logKeeper.forceExit, ...details);
  window.addEventListener('unhandledrejection', ({ reason }) => {
    log.error(`Top-level unhandled promise rejection: ${Errors.toString(reason)}`);
  });
}

/** Exports the log to a file. The main process asks the user for its place. */
export function saveLogToDesktop(): void {
  keeper?.exportLogs();
}

/**
 * Deletes all log files. Returns the size of those that remain, in bytes. Called when all local data is
 * deleted.
 */
export async function deleteAllLogs(): Promise<number> {
  if (!keeper) throw new Error('The log has not been initialized yet');
  return timeout(keeper.deleteAllLogs(false), 5 * DURATION.SECONDS);
}

/** Sends the line to the main process. Lines that are logged at the same moment are sent together. */
function sendSoon(line: LogLine): void {
  if (waitingLines.push(line) === 1) {
    queueMicrotask(() => {
      keeper?.sendLines(waitingLines);
      waitingLines = [];
    });
  }
}
