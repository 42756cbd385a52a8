/** Writes the log files of the main process and of all pages. */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { Errors } from '../../util/describe_error';
import { readEnvironment } from '../../util/environment';
import type { LogLine } from '../../util/log_entry';
import { getLogLevelString, isLogEntry, LogLevel, toLogLine } from '../../util/log_entry';
import { cleanArgs, log, setLogAtLevel } from '../../util/logger';
import { prepareRedaction } from '../../util/privacy';
import { getAppRootPath } from '../settings/app_root_path';
import { cleanLogs } from './clean_logs';
import { type ExportDesk, exportLogs } from './export_logs';
import { LogFile } from './log_file';
import { deleteLogFiles, measureLogFolder } from './stored_logs';

export interface MainLogs {
  /** Writes log lines of pages, from which the page has already removed private data. */
  writePageLines: (lines: LogLine[]) => void;
  /** Deletes the log files. Returns the size of the remaining ones in bytes. */
  deleteAllLogs: (shouldKeepCurrent: boolean) => number;
  getFolderSize: () => number;
  exportLogs: (desk: ExportDesk) => Promise<void>;
}

let mainFile: LogFile | undefined;

/**
 * Redirects the console to the log. Only `console.info` and `console.debug` still write to standard output.
 * Call it before anything else.
 */
export function takeOverConsole(): void {
  stopPrintingOnErrors();
  const print = console.log.bind(console);
  prepareRedaction(getAppRootPath());
  setLogAtLevel((level, ...args) => {
    const message = cleanArgs(args);
    if (mainFile) {
      writeLine(mainFile, toLogLine(level, message));
    } else {
      print(getLogLevelString(level), message);
    }
  });
  console.log = log.info;
  console.error = log.error;
  console.warn = log.warn;
}

/**
 * Stops printing if the terminal was closed or the disk is full. Otherwise each failed write would be
 * reported as an uncaught exception, and printing that would fail again.
 */
function stopPrintingOnErrors(): void {
  for (const stream of [process.stdout, process.stderr]) {
    stream.on('error', () => {
      stream.write = () => true;
    });
  }
}

/** Cleans up the log files and starts to write them. Call it before opening a window. */
export function initializeMainProcessLogger(userDataPath: string): MainLogs {
  if (mainFile) throw new Error('Already called initialize!');
  const folder = join(userDataPath, 'logs');
  console.info(`[log] filepath ${folder}`);
  const problem = prepareFolder(folder);
  mainFile = openLogFile(join(folder, 'main.log'));
  const appFile = openLogFile(join(folder, 'app.log'));
  const files = [mainFile, appFile];
  if (problem) {
    log.error(problem);
  }

  return {
    writePageLines: lines => {
      for (const { level, time, msg } of lines.filter(isLogEntry)) {
        writeLine(appFile, { level, time, msg });
      }
    },
    deleteAllLogs: shouldKeepCurrent => {
      if (typeof shouldKeepCurrent !== 'boolean') {
        throw new Error('delete-all-logs: excepted boolean for keepCurrent');
      }
      for (const file of files) {
        file.close();
      }
      deleteLogFiles(folder, shouldKeepCurrent);
      return measureLogFolder(folder);
    },
    getFolderSize: () => measureLogFolder(folder),
    exportLogs: desk => exportLogs(folder, desk),
  };
}

/** Returns an error text instead of throwing, because the application also runs without log files. */
function prepareFolder(folder: string): string | null {
  try {
    mkdirSync(folder, { recursive: true });
    cleanLogs(folder);
    return null;
  } catch (error) {
    return `Failed to clean logs: ${Errors.toString(error)}`;
  }
}

function openLogFile(path: string): LogFile {
  return new LogFile(path, (error, pauseMs) => {
    console.info(`[log] cannot write ${path}, trying again in ${pauseMs} ms`, error);
  });
}

function writeLine(file: LogFile, line: LogLine): void {
  if (line.level >= (readEnvironment('VESSA_DEBUG') ? LogLevel.Debug : LogLevel.Info)) {
    file.write(line);
    process.stdout.write(`${JSON.stringify(line)}\n`);
  }
}
