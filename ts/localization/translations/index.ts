import type { CrowdinLocale } from '../constants';
import type { PluralTexts, SimpleTexts, Translation, WithArgsTexts } from './types';

/** The texts of the locales loaded so far. */
export const translationsSimpleNoArgs: Partial<Record<CrowdinLocale, SimpleTexts>> = {};
export const translationsSimpleWithArgs: Partial<Record<CrowdinLocale, WithArgsTexts>> = {};
export const translationsPlurals: Partial<Record<CrowdinLocale, PluralTexts>> = {};

/** One file per locale, so that only the current one is loaded. */
export const translationLoaders: Partial<
  Record<CrowdinLocale, () => Promise<{ translation: Translation }>>
> = {
  ar: () => import('./ar'),
  fr: () => import('./fr'),
  ha: () => import('./ha'),
};

export async function loadTranslation(locale: CrowdinLocale) {
  const loaded = await translationLoaders[locale]?.();
  if (loaded) {
    translationsSimpleNoArgs[locale] = loaded.translation.simpleNoArgs;
    translationsSimpleWithArgs[locale] = loaded.translation.simpleWithArgs;
    translationsPlurals[locale] = loaded.translation.plurals;
  }
}
