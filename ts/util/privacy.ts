/** What must not stand in a log, nor in an error text that the user may copy. */
import { isDevProd } from './env_vars';

export const REDACTION_PLACEHOLDER = '[REDACTED]';

/** The last part of a host's name has up to 63 characters. */
const SERVER_URL_PATTERN =
  /https?:\/\/[-a-zA-Z0-9@:%._+~#=]{1,256}\.[a-zA-Z0-9()]{1,63}\b[-a-zA-Z0-9()@:%_+.~#?&/=]*/g;
const SNODE_PATTERN =
  /(?:25[0-5]|2[0-4][0-9]|[01]?[0-9][0-9]?)(?:\.(?:25[0-5]|2[0-4][0-9]|[01]?[0-9][0-9]?)){3}/g;
const VESSA_ID_PATTERN = /\b(?:05|03|15|25)+[0-9a-fA-F]{64}\b/g;

const SECRET_NAMES =
  '\\w*?(?:password|pass_?phrase|mnemonic|recovery_?phrase|priv(?:ate)?_?key|sec(?:ret)?_?key|profile_?key|access_?token|api_?key)|(?:authorization|seed(?:_?hex)?|secret)\\b';
/**
 * A member of a JSON text, which may itself be a value in another JSON text. Where the end of the value
 * cannot be told, the rest of the text goes. The time must grow no faster than the text, whatever others have
 * written into it: hence the look ahead, and an end to the backslashes.
 */
const SECRET_MEMBER_PATTERN = new RegExp(
  `((\\\\{0,31})"(?=${SECRET_NAMES})\\w+\\2"\\s*:\\s*\\2").*?(?:(?<!\\\\)(\\2")|$)`,
  'gis',
);
/** Bytes as the debug form of records writes them, from the colon on, and as plain JSON does. */
const HEX_DUMP_PATTERN = /: (?<=\b(?:Uint8Array\(\d+\)|Buffer): )[0-9a-f]+/g;
const BYTE_LIST_PATTERN = /\{"0":\d+(?:,"\d+":\d+){7,}\}|\[\d{1,3}(?:,\d{1,3}){15,}\]/g;
/** Secret keys of 64 bytes, and everything longer. */
const LONG_HEX_PATTERN = /\b[0-9a-fA-F]{128,}\b/g;
/** The key of the database in a statement, and that of a picture in its address. */
const LABELLED_KEY_PATTERN = /(?:\bx'|[#&]e=)[0-9a-fA-F]{32,}/g;

let isRedacting = true;
let rootPathPattern: RegExp | null = null;

/**
 * Each process calls this as soon as it knows its run profile and the application's folder. A page's
 * bundle loads this module before that.
 */
export function prepareRedaction(rootPath: string | undefined): void {
  isRedacting = !isDevProd();
  rootPathPattern = makeRootPathPattern(rootPath);
}

/** Hides who and where: addresses, identifiers and the application's folder. */
export function redactAll(text: string): string {
  if (!isRedacting) return text;
  if (typeof text !== 'string') throw new TypeError("'text' must be a string");
  // an address goes first, with whatever the later steps would find inside it
  const redacted = text
    .replace(SERVER_URL_PATTERN, REDACTION_PLACEHOLDER)
    .replace(SNODE_PATTERN, REDACTION_PLACEHOLDER)
    .replace(VESSA_ID_PATTERN, REDACTION_PLACEHOLDER);
  return rootPathPattern ? redacted.replace(rootPathPattern, REDACTION_PLACEHOLDER) : redacted;
}

/**
 * Hides what would open an account or a file. No run profile and no debug switch turns this off. Every
 * line passes here: replacements that refer to groups ("$1") would take twice the time.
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

/** The folder as it is, with the other slash, as it stands in JSON, and as part of an address. */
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
