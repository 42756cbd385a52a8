/** What every page does first: its log, then its language. */

import { setupI18n } from '../localization/i18n';
import { initializeRendererProcessLogger } from '../shared/page_logger';
import { errorClasses } from '../util/errors';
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
