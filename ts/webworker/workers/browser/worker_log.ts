import { LogLevel } from '../../../util/log_entry';
import { cleanArgs, setLogAtLevel } from '../../../util/logger';

/** A worker has no way to the log files: its lines are for whoever opens the developer tools. */
export function logToConsole(): void {
  setLogAtLevel((level, ...args) => {
    const write = level >= LogLevel.Error ? console.error : console.info;
    write(cleanArgs(args));
  });
}
