/** The current language of this process, for texts and for dates. */

import type { Locale } from 'date-fns';
import { readEnvironment } from '../util/environment';
import { log } from '../util/logger';
import type { CrowdinLocale } from './constants';
import { getTimeLocale } from './time_locale_map';

let crowdinLocale: CrowdinLocale | undefined;
let browserLocale: string | undefined;
let timeLocale: Locale | undefined;

export function i18nLog(line: string) {
  log.info(`i18n: ${line}`);
}

export function setInitialLocale(locale: CrowdinLocale) {
  if (crowdinLocale) {
    i18nLog('setInitialLocale: crowdinLocale is already init');
  }
  crowdinLocale = locale;
}

export function isVessaLocaleSet(): boolean {
  return crowdinLocale !== undefined;
}

/** Returns the language of the application's texts. */
export function getCrowdinLocale(): CrowdinLocale {
  if (!crowdinLocale) {
    i18nLog('getCrowdinLocale: the locale was asked for before it was set');
    throw new Error('crowdinLocale is unset');
  }
  return crowdinLocale;
}

/** Returns the locale for dates and numbers. It is the user's own, even if there is no translation for it. */
export function getBrowserLocale(): string {
  browserLocale ??= resolveBrowserLocale(getUserLocale());
  return browserLocale;
}

/**
 * Returns the words and formats for dates in the user's language, even if the browser lacks that language.
 */
export function getTimeLocaleDictionary() {
  timeLocale ??= /^ha\b/.test(getUserLocale().replaceAll('_', '-'))
    ? getTimeLocale('ha')
    : getTimeLocale(getBrowserLocale());
  return timeLocale;
}

function getUserLocale(): string {
  return readEnvironment('LANGUAGE') ?? getCrowdinLocale();
}

export function resolveBrowserLocale(userLocale: string): string {
  const tag = keepFullLocalePart(userLocale).replaceAll('_', '-');
  try {
    const supported = findSupportedTag(tag) ?? 'en';
    i18nLog(`userLocaleDashed: '${tag}', mapping to browser locale: ${supported}`);
    return supported;
  } catch (error) {
    i18nLog(`userLocaleDashed: '${tag}' was refused, using 'en': ${(error as Error).message}`);
    return 'en';
  }
}

/**
 * The environment variable `LANGUAGE` may list several languages, such as `de:en_GB`. Returns one of them, if
 * possible one with a region (`en_GB`).
 */
export function keepFullLocalePart(text: string): string {
  const colon = text.indexOf(':');
  if (colon < 0) return text;
  const regionStart = Math.max(text.indexOf('_'), text.indexOf('-'));
  return colon > regionStart ? text.slice(0, colon) : text.slice(colon + 1);
}

function findSupportedTag(tag: string): string | undefined {
  try {
    return Intl.DateTimeFormat.supportedLocalesOf(tag)[0];
  } catch (error) {
    if (!tag.includes(':')) throw error;
    return Intl.DateTimeFormat.supportedLocalesOf(tag.split(':')[0])[0];
  }
}
