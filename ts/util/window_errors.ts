/** What a page does with errors that nobody caught. */
import { Errors } from './describe_error';
import { log } from './logger';

const filters = new Set<string>();

/** A widget that runs scripts of others names their source here for as long as it is active. */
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

/** True keeps the page from reporting the error itself. */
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
  // nobody reads our output any more: the main process has gone, and logging would fail again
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
