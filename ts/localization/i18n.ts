import { log } from '../util/logger';
import type { CrowdinLocale } from './constants';
import { setLocaleInUse, setLogger } from './locale_tools';
import { i18nLog, setInitialLocale } from './shared';
import { loadTranslation } from './translations';

/**
 * Each process calls this once at its start and waits for it before it shows texts. The locale is set at
 * once. Texts are English until the translation has loaded.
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
