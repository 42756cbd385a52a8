import { rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { FILESIZE } from '../../util/constants';
import { Errors } from '../../util/describe_error';
import { readFileEnds } from './read_file_ends';
import { listLogFiles, readLogFile, resetLogFolder } from './stored_logs';

const DAYS_KEPT = 3;
const LARGEST_TRIMMED_FILE = 100 * FILESIZE.MB;

/** Deletes old log lines. Call it before logging to files starts, since it rewrites the files. */
export function cleanLogs(folder: string, now = new Date()): void {
  const earliest = new Date(
    Date.UTC(now.getUTCFullYear(), now.getUTCMonth(), now.getUTCDate() - DAYS_KEPT),
  );
  console.info(`cleanupLogs: ${now}, earliestDate: ${earliest}`);
  try {
    for (const name of listLogFiles(folder)) {
      cleanLogFile(join(folder, name), earliest);
    }
  } catch (error) {
    const reason = Errors.toString(error);
    console.info(`Error cleaning logs; deleting and starting over from scratch. ${reason}`);
    resetLogFolder(folder);
  }
}

/**
 * Deletes the old lines of a file, or the whole file if all lines are old. First reads only the beginning and
 * the end, since most files need no change.
 */
function cleanLogFile(path: string, earliest: Date): void {
  const { firstLine, lastLines } = readFileEnds(path);
  if (isAfter(firstLine, earliest)) return;
  if (!lastLines.some(line => isAfter(line, earliest))) {
    console.info(`eliminateOutOfDateFiles: removing "${path}"`);
    rmSync(path);
  } else if (statSync(path).size > LARGEST_TRIMMED_FILE) {
    console.info(`${path} is more than 100MB, discarding it`);
    rmSync(path);
  } else {
    removeOldEntries(path, earliest);
  }
}

function removeOldEntries(path: string, earliest: Date): void {
  console.info(`eliminateOldEntries of ${path}...`);
  const lines = readLogFile(path)
    .filter(({ time }) => Date.parse(time) >= earliest.getTime())
    .map(entry => `${JSON.stringify(entry)}\n`);
  writeFileSync(path, lines.join(''));
}

function isAfter(line: string, earliest: Date): boolean {
  if (!line) return false;
  try {
    return Date.parse(JSON.parse(line).time) > earliest.getTime();
  } catch (error) {
    console.info(`error parsing log line: ${error}`);
    return false;
  }
}
