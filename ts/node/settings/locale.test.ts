/*
 * Checks the choice of a locale, from the system's list of languages to the texts shown and the
 * format of dates and numbers. The chosen locale is state that the tests share.
 */
import { expect, test } from 'vitest';
import { tr } from '../../localization/locale_tools';
import {
  getCrowdinLocale,
  keepFullLocalePart,
  resolveBrowserLocale,
} from '../../localization/shared';
import { loadLocalizedDictionary } from './locale';

// Has to stay the first test, because the later ones set the locale.
test('throws if the locale is read before it is set', () => {
  expect(() => getCrowdinLocale()).toThrow('crowdinLocale is unset');
});

test.each([
  ['de_DE:en', 'de_DE'],
  ['en:de_DE', 'de_DE'],
  ['fr:en', 'fr'],
  ['de:fr_FR:en_GB', 'fr_FR:en_GB'],
])('from the list of languages %s, chooses %s', (list, expected) => {
  expect(keepFullLocalePart(list)).toBe(expected);
});

// "pt_BR.UTF-8" starts with a locale that is kept whole, so its suffix stays, no locale matches
// and English is used. "en_US.UTF-8" is cut at the dash to "en".
test.each([
  ['pt_BR:pt:en', 'pt-BR'],
  ['pt-BR', 'pt-BR'],
  ['pt_BR.UTF-8', 'en'],
  ['pt-pt', 'en'],
  ['es-419', 'es-419'],
  ['es_MX', 'es'],
  ['zh_TW', 'zh-TW'],
  ['de_AT', 'de'],
  ['en_US.UTF-8', 'en'],
  ['en:de_DE', 'de'],
  ['de:fr_FR:en_GB', 'fr'],
  ['kmr_TR', 'kmr'],
  ['sr_RS', 'sr-SP'],
  ['sr_RS@latin', 'sr-CS'],
  ['constructor', 'en'],
])('for the system language %s, shows the texts of %s', async (appLocale, expected) => {
  expect(await loadLocalizedDictionary({ appLocale })).toEqual({ crowdinLocale: expected });
  expect(getCrowdinLocale()).toBe(expected);
});

test('loads the translation of the locale', async () => {
  await loadLocalizedDictionary({ appLocale: 'fr-CA' });
  expect(tr('cancel')).toBe('Annuler');
});

// Unlike the texts, formats keep the region: "de_CH" stays "de-CH".
test.each([
  ['de_CH', 'de-CH'],
  ['fr_FR:en_GB:de', 'fr-FR'],
  ['pt_BR.UTF-8', 'en'],
  ['tlh', 'en'],
  ['C', 'en'],
])('formats dates and numbers for %s as %s', (userLocale, expected) => {
  expect(resolveBrowserLocale(userLocale)).toBe(expected);
});
