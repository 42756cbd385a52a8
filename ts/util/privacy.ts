/** Removes secrets and private data from log lines and from error texts that users may copy. */
import { isDevProd } from './env_vars';

export const REDACTION_PLACEHOLDER = '[REDACTED]';

const SERVER_URL_PATTERN =
  /https?:\/\/[-a-zA-Z0-9@:%._+~#=]{1,256}\.[a-zA-Z0-9()]{1,63}\b[-a-zA-Z0-9()@:%_+.~#?&/=]*/g;
const SNODE_PATTERN =
  /(?:25[0-5]|2[0-4][0-9]|[01]?[0-9][0-9]?)(?:\.(?:25[0-5]|2[0-4][0-9]|[01]?[0-9][0-9]?)){3}/g;
const VESSA_ID_PATTERN = /\b(?:05|03|15|25)+[0-9a-fA-F]{64}\b/g;

const SECRET_NAMES =
  '\\w*?(?:password|pass_?phrase|mnemonic|recovery_?phrase|priv(?:ate)?_?key|sec(?:ret)?_?key|profile_?key|access_?token|api_?key)|(?:authorization|seed(?:_?hex)?|secret)\\b';
/**
 * Matches a secret property in JSON, also inside a JSON string. If the end of its value cannot be found,
 * matches the rest of the text. Without the lookahead and the limit for backslashes, a malicious text could
 * take very long.
 */
const SECRET_MEMBER_PATTERN = new RegExp(
  `((\\\\{0,31})"(?=${SECRET_NAMES})\\w+\\2"\\s*:\\s*\\2").*?(?:(?<!\\\\)(\\2")|$)`,
  'gis',
);
/** The bytes in texts such as "Uint8Array(2): 0aff". The next pattern matches bytes in JSON. */
const HEX_DUMP_PATTERN = /: (?<=\b(?:Uint8Array\(\d+\)|Buffer): )[0-9a-f]+/g;
const BYTE_LIST_PATTERN = /\{"0":\d+(?:,"\d+":\d+){7,}\}|\[\d{1,3}(?:,\d{1,3}){15,}\]/g;
/** Matches secret keys of 64 bytes, and longer values, in hex. */
const LONG_HEX_PATTERN = /\b[0-9a-fA-F]{128,}\b/g;
/** Matches the database key in an SQL statement, and the key in a picture's URL. */
const LABELLED_KEY_PATTERN = /(?:\bx'|[#&]e=)[0-9a-fA-F]{32,}/g;

let isRedacting = true;
let rootPathPattern: RegExp | null = null;
let scriptOriginPattern: RegExp | null = null;

/**
 * Call this when a process starts. Decides whether texts are redacted, and which folder is hidden in them.
 * Pages also pass their `origin`, so that the call stacks of their errors keep the names of scripts and the
 * lines.
 */
export function prepareRedaction(rootPath: string | undefined, origin?: string): void {
  isRedacting = !isDevProd();
  rootPathPattern = makeRootPathPattern(rootPath);
  scriptOriginPattern = origin
    ? new RegExp(`${escapeForPattern(origin)}(?=/[\\w./-]+\\.js:\\d)`, 'g')
    : null;
}

/** Replaces addresses, ids and the path of the application's folder in a text. */
export function redactAll(text: string): string {
  if (!isRedacting) return text;
  if (typeof text !== 'string') throw new TypeError("'text' must be a string");
  const withoutOrigin = scriptOriginPattern
    ? text.replace(scriptOriginPattern, REDACTION_PLACEHOLDER)
    : text;
  // Hide addresses first, because they may contain what the later patterns match.
  const redacted = withoutOrigin
    .replace(SERVER_URL_PATTERN, REDACTION_PLACEHOLDER)
    .replace(SNODE_PATTERN, REDACTION_PLACEHOLDER)
    .replace(VESSA_ID_PATTERN, REDACTION_PLACEHOLDER);
  return rootPathPattern ? redacted.replace(rootPathPattern, REDACTION_PLACEHOLDER) : redacted;
}

/**
 * Hides keys and passwords, also in development and with debug flags. Don't use groups ("$1") in the
 * replacement texts: that would take twice as long, and this function runs for every log line.
 */
export function hideSecrets(text: string): string {
  const withoutMembers = text.includes('"') ? text.replace(SECRET_MEMBER_PATTERN, hideValue) : text;
  return withoutMembers
    .replace(HEX_DUMP_PATTERN, '')
    .replace(BYTE_LIST_PATTERN, REDACTION_PLACEHOLDER)
    .replace(LONG_HEX_PATTERN, REDACTION_PLACEHOLDER)
    .replace(LABELLED_KEY_PATTERN, REDACTION_PLACEHOLDER);
}

function hideValue(_member: string, start: string, _escapes: string, end = ''): string {
  return start + REDACTION_PLACEHOLDER + end;
}

/**
 * Returns a pattern that finds the path of the application's folder in a text: with slashes or backslashes,
 * and as it is written in JSON and in URLs.
 */
function makeRootPathPattern(rootPath: string | undefined): RegExp | null {
  if (rootPath === undefined) return null;
  if (!rootPath) throw new TypeError("'filePath' must be a string");
  try {
    const forms = [
      rootPath,
      rootPath.replaceAll('/', '\\'),
      rootPath.replaceAll('\\', '\\\\'),
      encodeURI(rootPath),
    ];
    return new RegExp(forms.map(escapeForPattern).join('|'), 'g');
  } catch {
    return null;
  }
}

function escapeForPattern(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
}
