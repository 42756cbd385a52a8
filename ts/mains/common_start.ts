/** Runs at the start of every page: sets its colours, log, language and text direction. */
import { rtlLocales } from '../localization/constants';
import { setupI18n } from '../localization/i18n';
import { getCrowdinLocale } from '../localization/shared';
import { initializeRendererProcessLogger } from '../shared/page_logger';
import '../ui/page.css';
import { loadFonts } from '../ui/fonts';
import { returnLostFocus } from '../ui/keyboard/return_lost_focus';
import { ignoreHeldEnter } from '../ui/presses/ignore_held_enter';
import { ignoreLateClicks } from '../ui/presses/ignore_late_clicks';
import { ignoreLateKeys } from '../ui/presses/ignore_late_keys';
import { showLook } from '../ui/themes/switch_theme';
import type { ThemeId } from '../ui/themes/theme_ids';
import { errorClasses } from '../util/errors';
import { call, notify, registerErrors, startRecord } from './connect';

// The main process has validated the stored theme.
showLook({ theme: startRecord.theme as ThemeId, primaryColor: 'blue' });
void loadFonts();
registerErrors(errorClasses);
ignoreLateClicks();
ignoreHeldEnter();
ignoreLateKeys();
returnLostFocus();

initializeRendererProcessLogger({
  sendLines: lines => notify('log-lines', lines),
  forceExit: () => notify('force-exit'),
  exportLogs: () => call('export-logs'),
  deleteAllLogs: shouldKeepCurrent => call('delete-all-logs', shouldKeepCurrent),
});

// The runtime does not show the browser's own dialogs. During development, calling one throws an error, so
// that the mistake is noticed.
if (startRecord.environment === 'development') {
  for (const name of ['alert', 'confirm', 'prompt'] as const) {
    window[name] = () => {
      throw new Error(`window.${name} shows nothing: open a dialog of ours`);
    };
  }
}

/** Resolves when the texts in the user's language are loaded. Wait for it before rendering. */
export const textsAreReady = setupI18n(startRecord).then(() => {
  // Screen readers choose their voice by it.
  document.documentElement.lang = getCrowdinLocale();
  const isRightToLeft = rtlLocales.includes(getCrowdinLocale());
  document.body.classList.toggle('rtl', isRightToLeft);
  // The menu bar is not a part of the body.
  document.dir = isRightToLeft ? 'rtl' : 'ltr';
});
