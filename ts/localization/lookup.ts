/** Looks up the text of a token in a locale. */
import type { CrowdinLocale } from './constants';
import { devSimpleNoArgs } from './dev_strings';
import { enPlurals, enSimpleNoArgs, enSimpleWithArgs } from './english';
import type { DevToken, PluralToken, SimpleToken, WithArgsToken } from './tokens';
import {
  translationsPlurals,
  translationsSimpleNoArgs,
  translationsSimpleWithArgs,
} from './translations';
import type { PluralForms } from './translations/types';

export const isDevTokenNoArgs = (token: string): token is DevToken =>
  Object.hasOwn(devSimpleNoArgs, token);
export const isSimpleTokenNoArgs = (token: string): token is SimpleToken =>
  Object.hasOwn(enSimpleNoArgs, token);
export const isSimpleTokenWithArgs = (token: string): token is WithArgsToken =>
  Object.hasOwn(enSimpleWithArgs, token);
export const isPluralToken = (token: string): token is PluralToken =>
  Object.hasOwn(enPlurals, token);
export const isTokenWithArgs = (token: string): token is WithArgsToken | PluralToken =>
  isSimpleTokenWithArgs(token) || isPluralToken(token);

export function getSimpleStringNoArgs(token: SimpleToken, locale: CrowdinLocale): string {
  const translated = locale === 'en' ? undefined : translationsSimpleNoArgs[locale]?.[token];
  return renameProduct(translated ?? enSimpleNoArgs[token]);
}

export function getSimpleStringWithArgs(token: WithArgsToken, locale: CrowdinLocale): string {
  const translated = locale === 'en' ? undefined : translationsSimpleWithArgs[locale]?.[token];
  return renameProduct(translated ?? enSimpleWithArgs[token]);
}

/** Returns the plural form for `count`, and the general form as a fallback. */
export function getPluralString(token: PluralToken, locale: CrowdinLocale, count: number) {
  const translated = locale === 'en' ? undefined : translationsPlurals[locale]?.[token];
  // If the translation is missing, use the English plural rule with the English text.
  const forms: PluralForms = translated ?? enPlurals[token];
  const category = getPluralRules(translated ? locale : 'en').select(count);
  const { [category]: text, other } = forms;
  return {
    category,
    text: text && renameProduct(text),
    other: other && renameProduct(other),
  };
}

/** Replaces the network's name in a text by the product's, which is the one that users know. */
function renameProduct(text: string) {
  return text.replace(/\bVessa\b/g, 'Zelto App');
}

const pluralRules = new Map<CrowdinLocale, Intl.PluralRules>();

function getPluralRules(locale: CrowdinLocale) {
  let rules = pluralRules.get(locale);
  if (!rules) {
    rules = new Intl.PluralRules([locale, 'en']);
    pluralRules.set(locale, rules);
  }
  return rules;
}
