/** What every page does first: its log, then its language. */
import { errorClasses } from '../util/errors';
import { setupI18n } from '../util/i18n/i18n';
import { initializeRendererProcessLogger } from '../util/page_logger';
import { call, notify, registerErrors, startRecord } from './connect';

registerErrors(errorClasses);

initializeRendererProcessLogger({
  sendLines: lines => notify('log-lines', lines),
  forceExit: () => notify('force-exit'),
  exportLogs: () => call('export-logs'),
  deleteAllLogs: shouldKeepCurrent => call('delete-all-logs', shouldKeepCurrent),
});

/** No screen is built before. */
export const textsAreReady = setupI18n(startRecord);
