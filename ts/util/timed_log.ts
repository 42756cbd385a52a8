/*
 * Writes log lines that tell how long something took. The methods named after levels all go
 * through `log`, which inserts the time since the start. Logging does not restart the clock; only
 * `resetTimer` does.
 */
import { log } from './logger';

type TimedLevel = 'debug' | 'info' | 'warn' | 'error';

/** Adds the time since its creation to each log line, at the end or in place of "{...}". */
export class TimedLog {
  private start: number;

  constructor(private readonly now: () => number = Date.now) {
    this.start = now();
  }

  resetTimer(): void {
    this.start = this.now();
  }

  debug(...args: unknown[]): void {
    this.log('debug', ...args);
  }

  info(...args: unknown[]): void {
    this.log('info', ...args);
  }

  warn(...args: unknown[]): void {
    this.log('warn', ...args);
  }

  error(...args: unknown[]): void {
    this.log('error', ...args);
  }

  log(level: TimedLevel, ...args: unknown[]): void {
    // Where there is no `window`, as in a worker, the lines go to the console.
    const target = 'window' in globalThis ? log : console;
    target[level](...this.addElapsedTime(args));
  }

  private addElapsedTime(args: unknown[]): unknown[] {
    const elapsed = formatElapsed(Math.round(this.now() - this.start));
    const isPlaceholderIn = (arg: unknown) => typeof arg === 'string' && /\{.*\}/.test(arg);
    // After 250 ms, "took {...}" becomes "took 250ms", while a plain "saved" is followed by ":"
    // and "250ms".
    return args.some(isPlaceholderIn)
      ? args.map(arg => (typeof arg === 'string' ? arg.replace(/\{.*\}/g, elapsed) : arg))
      : [...args, ':', elapsed];
  }
}

export function initTimedLog(): TimedLog {
  return new TimedLog();
}

export function initTimedLogWithInitialLog(message: string, level: TimedLevel = 'debug'): TimedLog {
  const timedLog = new TimedLog();
  timedLog.log(level, message);
  return timedLog;
}

function formatElapsed(ms: number): string {
  // 999 gives "999ms", and 1500 gives "1.5s".
  return ms < 1000 ? `${ms}ms` : `${ms / 1000}s`;
}
