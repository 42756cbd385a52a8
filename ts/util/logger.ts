/**
 * The front through which everything is logged, in the main process and in pages. It hands each
 * call to the sink that the process has installed; until then there is nothing to write to.
 */
import { Errors } from './describe_error';
import { type LevelName, LogLevel } from './log_entry';
import { hideSecrets, redactAll } from './privacy';
import { reallyJsonStringify } from './really_json_stringify';
import { ed25519Str } from './string';

export type LogSink = (level: LogLevel, ...args: unknown[]) => void;
export type LevelFunctions = Record<LevelName, (...args: unknown[]) => void>;

declare global {
  interface Window {
    log: LevelFunctions;
  }
}

const LONGEST_MESSAGE = 10_000;
const LONGEST_EXCERPT = 300;
/** Keys and ids. Half of one would not be known for what it is when the line is cleaned. */
const LONG_HEX = /[0-9a-f]{64,}/gi;

let sink: LogSink | undefined;

const fatal = (...args: unknown[]) => sink?.(LogLevel.Fatal, ...args);
const error = (...args: unknown[]) => sink?.(LogLevel.Error, ...args);
const warn = (...args: unknown[]) => sink?.(LogLevel.Warn, ...args);
const info = (...args: unknown[]) => sink?.(LogLevel.Info, ...args);
const debug = (...args: unknown[]) => sink?.(LogLevel.Debug, ...args);
const trace = (...args: unknown[]) => sink?.(LogLevel.Trace, ...args);

export const log: LevelFunctions = { fatal, error, warn, info, debug, trace };

export function setLogAtLevel(newSink: LogSink): void {
  if (sink) throw new Error('Logger has already been initialized');
  sink = newSink;
}

/** The arguments of one call as one line's message, without anything that must not be kept. */
export function cleanArgs(args: readonly unknown[]): string {
  const texts = args.map(arg => (typeof arg === 'string' ? arg : toText(arg)));
  return shorten(redactAll(hideSecrets(texts.join(' '))), LONGEST_MESSAGE);
}

/** What others have sent, as far as a log line needs it. */
export function excerpt(foreign: unknown): string {
  const text = typeof foreign === 'string' ? foreign : toText(foreign);
  const withShortKeys = text.replace(LONG_HEX, key => ed25519Str(key));
  return shorten(withShortKeys, LONGEST_EXCERPT);
}

function shorten(text: string, longest: number): string {
  return text.length > longest ? `${text.slice(0, longest)}… (${text.length} characters)` : text;
}

function toText(arg: unknown): string {
  return arg instanceof Error ? Errors.toString(arg) : reallyJsonStringify(arg, describeMember);
}

/**
 * Errors have no JSON form worth reading. Bytes are keys and contents as often as not: their length
 * is all that a log line needs.
 */
function describeMember(this: unknown, key: string, value: unknown): unknown {
  // the holder still has a buffer of Node.js that has already turned itself into a record
  const original = (this as Record<string, unknown>)[key];
  if (ArrayBuffer.isView(original) || original instanceof ArrayBuffer) {
    return `${original.constructor.name}(${original.byteLength})`;
  }
  return original instanceof Error ? Errors.toString(original) : value;
}
