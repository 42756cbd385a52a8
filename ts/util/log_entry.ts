/** The format of log lines. */
import { missingCaseError } from './missing_case_error';

/** Don't change these numbers, because the log files contain them. */
export enum LogLevel {
  Fatal = 60,
  Error = 50,
  Warn = 40,
  Info = 30,
  Debug = 20,
  Trace = 10,
}

export interface LogLine {
  level: number;
  time: string;
  msg: string;
}

export type LevelName = 'fatal' | 'error' | 'warn' | 'info' | 'debug' | 'trace';

const LEVEL_NAMES: Record<number, LevelName | undefined> = {
  [LogLevel.Fatal]: 'fatal',
  [LogLevel.Error]: 'error',
  [LogLevel.Warn]: 'warn',
  [LogLevel.Info]: 'info',
  [LogLevel.Debug]: 'debug',
  [LogLevel.Trace]: 'trace',
};

const levelMaxLength = 5;

export function getLogLevelString(level: number): LevelName {
  const name = LEVEL_NAMES[level];
  if (!name) throw missingCaseError(level);
  return name;
}

/** All prefixes have the same width, so that exported lines are aligned. */
export function getLevelPrefix(level: number): string {
  return getLogLevelString(level).toUpperCase().padEnd(levelMaxLength);
}

export function isLogEntry(value: unknown): value is LogLine {
  const { level, time, msg } = (value ?? {}) as Partial<LogLine>;
  return (
    typeof level === 'number' &&
    LEVEL_NAMES[level] !== undefined &&
    typeof msg === 'string' &&
    typeof time === 'string' &&
    !Number.isNaN(Date.parse(time))
  );
}

/** Creates a line for the log files. The order of the properties is part of the file format. */
export function toLogLine(level: number, msg: string, now = new Date()): LogLine {
  return { level, time: now.toISOString(), msg };
}
