import { DURATION } from '../../util/constants';
import { Errors } from '../../util/describe_error';
import { log } from '../../util/logger';
import { logCrash } from '../logs/crash_log';
import type { AppWindow } from '../runtime';

/**
 * If a page fails again this soon after it was reloaded, we wait before the next time. During the pause, the user
 * can close the window, which is impossible while its page hangs.
 */
const TOO_SOON = DURATION.MINUTES;
const PAUSE = 20 * DURATION.SECONDS;

/** Loads the window's page again whenever it has crashed or hangs, until that succeeds. */
export function reloadCrashedPage(window: AppWindow): void {
  let lastReload = Number.NEGATIVE_INFINITY;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOpen = true;
  const reload = async () => {
    lastReload = performance.now();
    try {
      await window.reload();
    } catch (error) {
      log.error(`reloading the page failed: ${Errors.toString(error)}`);
      reloadSoon();
    }
  };
  const reloadSoon = () => {
    clearTimeout(timer);
    const isTooSoon = performance.now() - lastReload < TOO_SOON;
    if (isOpen) timer = setTimeout(reload, isTooSoon ? PAUSE : 0);
  };
  window.on('pageGone', reason => {
    log.error(`A window's page is gone: ${reason}`);
    try {
      logCrash('renderer', { reason });
    } catch (error) {
      log.error(`the crash could not be logged: ${Errors.toString(error)}`);
    }
    reloadSoon();
  });
  window.once('closed', () => {
    isOpen = false;
    clearTimeout(timer);
  });
}
