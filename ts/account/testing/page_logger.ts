import { getMainProcess } from '../../shared/main_process';
import { initializeRendererProcessLogger } from '../../shared/page_logger';

/** Starts the page's logger in a test without a window. It can be started only once. */
export function startPageLogger(): void {
  Object.assign(globalThis, { window: new EventTarget() });
  initializeRendererProcessLogger({
    sendLines: () => {},
    forceExit: () => {},
    exportLogs: () => {},
    deleteAllLogs: keepCurrent => getMainProcess().call('delete-all-logs', keepCurrent),
  });
}
