/** Chooses the application's language by that of the system. There is no setting for it. */
import { type CrowdinLocale, isCrowdinLocale } from '../../localization/constants';
import { setupI18n } from '../../localization/i18n';
import { keepFullLocalePart } from '../../localization/shared';
import { log } from '../../util/logger';

/** Locales with their own translation. From all others, the region is removed: "de-AT" becomes "de". */
const KEPT_WHOLE = ['es-419', 'hy-AM', 'pt-BR', 'pt-PT', 'zh-CN', 'zh-TW'];

export async function loadLocalizedDictionary({ appLocale }: { appLocale: string }) {
  if (!appLocale) throw new Error('`appLocale` is required');
  const crowdinLocale = resolveLocale(normalizeLocaleName(appLocale));
  await setupI18n({ crowdinLocale });
  return { crowdinLocale };
}

function normalizeLocaleName(appLocale: string): string {
  const tag = keepFullLocalePart(appLocale).replaceAll('_', '-');
  if (KEPT_WHOLE.some(kept => tag.startsWith(kept))) return tag;
  const dash = tag.indexOf('-');
  const language = dash > 0 ? tag.slice(0, dash) : tag;
  if (language === 'sr') {
    // Our locale codes for Serbian name the script by a country: CS means Latin, SP means Cyrillic.
    return /latn|latin|^sr-CS/i.test(tag) ? 'sr-CS' : 'sr-SP';
  }
  return language;
}

function resolveLocale(code: string): CrowdinLocale {
  if (isCrowdinLocale(code)) return code;
  log.error(`Invalid locale: ${code} falling back to en`);
  return 'en';
}
