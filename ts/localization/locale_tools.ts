/**
 * Translates tokens, which are the names of texts. Nothing here throws: for an unknown token it returns the
 * token itself and logs an error.
 */
import { getFeatureFlag } from '../util/feature_flags';
import { removeDirectionChanges } from '../util/foreign_text';
import type { CrowdinLocale } from './constants';
import { devSimpleNoArgs } from './dev_strings';
import {
  getPluralString,
  getSimpleStringNoArgs,
  getSimpleStringWithArgs,
  isDevTokenNoArgs,
  isPluralToken,
  isSimpleTokenNoArgs,
  isSimpleTokenWithArgs,
} from './lookup';
import { deSanitizeHtmlTags, removeTags, sanitizeHtmlTags } from './markup';
import type { ArgsOf, ArgsParameter, ArgumentRecord, Token, TokenRecord } from './tokens';

export {
  getSimpleStringNoArgs,
  isDevTokenNoArgs,
  isPluralToken,
  isSimpleTokenNoArgs,
  isSimpleTokenWithArgs,
  isTokenWithArgs,
} from './lookup';
export { deSanitizeHtmlTags, sanitizeHtmlTags } from './markup';

/** Pass one of these as `count` to get the singular or the plural of a text that shows no number. */
export const PLURAL_COUNT_ONE = 1;
export const PLURAL_COUNT_OTHER = 99;

/**
 * Marks the characters that are escaped in an argument of a text, so that only these are unescaped later.
 * The marker is invisible, in case it stays in a text.
 */
const MARKER = '\u200B';

let localeInUse: CrowdinLocale = 'en';
let logger: (line: string) => void = () => {};

export function setLocaleInUse(locale: CrowdinLocale) {
  localeInUse = locale;
}

export function setLogger(newLogger: (line: string) => void) {
  logger = newLogger;
}

/** Returns the text in the user's language, with its markup. */
export function tr<T extends Token>(token: T, ...args: ArgsParameter<T>): string {
  return new LocalizedStringBuilder(token, showsTokens()).withArgs(args[0]).toString();
}

/** Always returns the English text, for texts that programs read as well. */
export function tEnglish<T extends Token>(token: T, ...args: ArgsParameter<T>): string {
  return new LocalizedStringBuilder(token).withArgs(args[0]).forceEnglish().toString();
}

/** Returns the translated text without markup. Does not escape the arguments. */
export function tStripped<T extends Token>(token: T, ...args: ArgsParameter<T>): string {
  return new LocalizedStringBuilder(token, showsTokens()).withArgs(args[0]).stripIt().toString();
}

export function tStrippedWithObj(record: TokenRecord): string {
  return new LocalizedStringBuilder(record.token, showsTokens())
    .withArgs(messageArgsToArgsOnly(record))
    .stripIt()
    .toString();
}

/** Collects the token and the options of one text. `toString` looks up the text and fills it in. */
export class LocalizedStringBuilder extends String {
  private args?: ArgumentRecord;
  private isStripped = false;
  private isEnglishForced = false;

  constructor(
    private readonly token: string,
    private readonly renderStringAsToken = false,
  ) {
    super(token);
  }

  withArgs(args: ArgumentRecord | undefined): this {
    this.args = args;
    return this;
  }

  forceEnglish(): this {
    this.isEnglishForced = true;
    return this;
  }

  stripIt(): this {
    this.isStripped = true;
    return this;
  }

  override toString(): string {
    if (this.renderStringAsToken) return this.token;
    try {
      const locale = this.isEnglishForced ? 'en' : localeInUse;
      const raw = this.getRawString(locale);
      if (!this.isStripped) return fillPlaceholders(raw, this.args, locale);
      const args = this.args && sanitizeArgs(this.args, MARKER);
      return deSanitizeHtmlTags(removeTags(fillPlaceholders(raw, args, locale)), MARKER);
    } catch (error) {
      logger(error instanceof Error ? error.message : String(error));
      return this.token;
    }
  }

  private getRawString(locale: CrowdinLocale): string {
    const { token } = this;
    const text = getTextWithoutPlural(token, locale);
    if (text !== undefined) return text;
    if (!isPluralToken(token)) {
      logger(`invalid token provided: ${token}`);
      return token;
    }
    const forms = getPluralString(token, locale, this.readPluralCount());
    if (forms.text) return forms.text;
    logger(
      `Plural string not found for cardinal '${forms.category}': '${token}' Falling back to 'other' cardinal`,
    );
    if (forms.other) return forms.other;
    logger(`Plural string not found for fallback cardinal 'other': '${token}'`);
    return token;
  }

  private readPluralCount(): number {
    const count = getArg(this.args, 'count');
    if (typeof count === 'number') return count;
    if (count === undefined) {
      logger(`Attempted to get plural count for missing argument 'count for token '${this.token}'`);
      return 0;
    }
    const complaint = `for argument 'count' which is not a number for token '${this.token}'`;
    logger(`Attempted to get plural count ${complaint}`);
    const parsed = Number.parseInt(count, 10);
    if (Number.isNaN(parsed)) {
      logger(`Attempted to get parsed plural count ${complaint}`);
      return 0;
    }
    return parsed;
  }
}

/** Returns the text with its placeholders, for the component that renders formatted texts. */
export function getRawMessage(locale: CrowdinLocale, record: TokenRecord): string {
  const { token } = record;
  if (showsTokens()) return token;
  const text = getTextWithoutPlural(token, locale);
  if (text !== undefined) return text;
  if (!isPluralToken(token)) {
    logger('invalid token, neither simple nor plural');
    return token;
  }
  const count = getArg(messageArgsToArgsOnly(record), 'count') ?? 0;
  const forms = getPluralString(token, locale, Number(count));
  if (!forms.text) {
    logger(`Plural string not found for cardinal '${forms.category}': '${token}'`);
    return token;
  }
  return forms.text;
}

export function formatMessageWithArgs(raw: string, args?: ArgumentRecord): string {
  return fillPlaceholders(raw, args);
}

export function sanitizeArgs(args: ArgumentRecord, identifier = ''): ArgumentRecord {
  return Object.fromEntries(
    Object.entries(args).map(([name, value]) => [
      name,
      typeof value === 'string' ? sanitizeHtmlTags(value, identifier) : value,
    ]),
  );
}

export function messageArgsToArgsOnly<R extends TokenRecord>(record: R) {
  const { token, ...args } = record;
  return args as unknown as ArgsOf<R['token']>;
}

export function isArgsFromTokenWithIcon(args: ArgumentRecord | undefined): boolean {
  return args !== undefined && Object.hasOwn(args, 'icon');
}

/** Returns true if the feature flag is set that makes the screens show tokens instead of texts. */
function showsTokens(): boolean {
  return getFeatureFlag('replaceLocalizedStringsWithKeys');
}

function getTextWithoutPlural(token: string, locale: CrowdinLocale): string | undefined {
  if (isDevTokenNoArgs(token)) return devSimpleNoArgs[token];
  if (isSimpleTokenNoArgs(token)) return getSimpleStringNoArgs(token, locale);
  return isSimpleTokenWithArgs(token) ? getSimpleStringWithArgs(token, locale) : undefined;
}

/**
 * Replaces the placeholders in a text by the arguments. With a locale, formats `count` as a number of that
 * locale.
 */
function fillPlaceholders(raw: string, args?: ArgumentRecord, locale?: CrowdinLocale): string {
  return raw.replace(/\{(\w+)\}/g, (placeholder, name: string) => {
    const value = getArg(args, name);
    if (locale && name === 'count' && Number.isFinite(value)) {
      return getNumberFormat(locale).format(value as number);
    }
    return removeDirectionChanges(String(value ?? placeholder));
  });
}

function getArg(args: ArgumentRecord | undefined, name: string) {
  return args && Object.hasOwn(args, name) ? (args[name] ?? undefined) : undefined;
}

const numberFormats = new Map<CrowdinLocale, Intl.NumberFormat>();

function getNumberFormat(locale: CrowdinLocale) {
  let format = numberFormats.get(locale);
  if (!format) {
    format = new Intl.NumberFormat([locale, 'en']);
    numberFormats.set(locale, format);
  }
  return format;
}
