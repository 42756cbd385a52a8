import { log } from '../util/logger';
import type { CrowdinLocale } from './constants';
import { setLocaleInUse, setLogger } from './locale_tools';
import { i18nLog, setInitialLocale } from './shared';
import { loadTranslation } from './translations';

/**
 * Sets the locale of this process and loads its translation. Call it once at the start, and wait for it
 * before showing texts, which are English until then.
 */
export async function setupI18n({ crowdinLocale }: { crowdinLocale: CrowdinLocale }) {
  if (!crowdinLocale) throw new Error('crowdinLocale not provided in i18n setup');
  setInitialLocale(crowdinLocale);
  log.info(`Setup Complete with crowdinLocale: ${crowdinLocale}`);
  setLogger(i18nLog);
  setLocaleInUse(crowdinLocale);
  try {
    await loadTranslation(crowdinLocale);
  } catch (error) {
    i18nLog(`the translation '${crowdinLocale}' could not be read: ${(error as Error).message}`);
  }
}
