/**
 * The logger of all processes. Each process sets the function that receives its log lines. Lines that are
 * logged before that are lost.
 */
import { Errors } from './describe_error';
import { type LevelName, LogLevel } from './log_entry';
import { hideSecrets, redactAll } from './privacy';
import { reallyJsonStringify } from './really_json_stringify';
import { ed25519Str } from './string';

type LogSink = (level: LogLevel, ...args: unknown[]) => void;
type LevelFunctions = Record<LevelName, (...args: unknown[]) => void>;

declare global {
  interface Window {
    log: LevelFunctions;
  }
}

const LONGEST_MESSAGE = 10_000;
const LONGEST_EXCERPT = 300;
/** Finds keys and ids. Shorten them before cutting a text, because the redaction would miss half a key. */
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

/** Joins the arguments to one message without secrets. */
export function cleanArgs(args: readonly unknown[]): string {
  const texts = args.map(arg => (typeof arg === 'string' ? arg : toText(arg)));
  return shorten(redactAll(hideSecrets(texts.join(' '))), LONGEST_MESSAGE);
}

/** Shortens data from outside, such as a server's answer, for a log line. */
export function excerpt(foreign: unknown): string {
  const text = typeof foreign === 'string' ? foreign : toText(foreign);
  const withShortKeys = text.replace(LONG_HEX, key => ed25519Str(key.slice(-66)));
  return shorten(withShortKeys, LONGEST_EXCERPT);
}

function shorten(text: string, longest: number): string {
  return text.length > longest ? `${text.slice(0, longest)}… (${text.length} characters)` : text;
}

function toText(arg: unknown): string {
  return arg instanceof Error ? Errors.toString(arg) : reallyJsonStringify(arg, describeMember);
}

/**
 * JSON replacer: writes errors with their stack. Writes only the length of byte arrays, which are often keys
 * or private content.
 */
function describeMember(this: unknown, key: string, value: unknown): unknown {
  // `toJSON` may already have converted `value`, as for buffers of Node.js. The object that contains it still
  // has the original.
  const original = (this as Record<string, unknown>)[key];
  if (ArrayBuffer.isView(original) || original instanceof ArrayBuffer) {
    return `${original.constructor.name}(${original.byteLength})`;
  }
  return original instanceof Error ? Errors.toString(original) : value;
}
