/** Logs the errors that no code of a page has caught. */
import { Errors } from './describe_error';
import { log } from './logger';

const filters = new Set<string>();

/**
 * Errors in scripts from these sources are ignored. A component that uses third-party scripts adds their
 * source while it is active.
 */
export const windowErrorFilters = {
  add: (text: string): void => {
    filters.add(text);
  },
  remove: (text: string): void => {
    filters.delete(text);
  },
  shouldSuppress: (source?: string): boolean =>
    Boolean(source) && [...filters].some(text => source?.includes(text)),
};

/**
 * Logs an error that nothing in the page has caught. Ignores errors from the filtered sources, and returns
 * true for them, so that the browser doesn't report them either.
 */
export function handleWindowError(
  forceExit: () => void,
  message: Event | string,
  source?: string,
  line?: number,
  column?: number,
  error?: unknown,
): boolean {
  if (windowErrorFilters.shouldSuppress(source)) return true;
  const text = Errors.toString(error ?? message);
  // The main process is gone, so logging would fail again.
  if (text.startsWith('Error: write EPIPE')) {
    forceExit();
  } else {
    log.error(`Top-level unhandled error: ${text}`, toLocation(message, source, line, column));
  }
  return false;
}

export function toLocation(
  message: Event | string,
  source?: string,
  line?: number,
  column?: number,
): string {
  const place: Partial<ErrorEvent> = typeof message === 'object' ? message : {};
  const file = source || place.filename;
  if (!file) return '(@ unknown)';
  const lineInFile = line || place.lineno;
  const columnInLine = column || place.colno;
  const parts = lineInFile ? [lineInFile, ...(columnInLine ? [columnInLine] : [])] : [];
  return `(@ ${[file, ...parts].join(':')})`;
}
