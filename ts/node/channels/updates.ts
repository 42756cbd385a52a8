/*
 * Connects pages to the updater. Both kinds of update check go through one function, which answers
 * false if it skips the check or if the check fails. Automatic updates start when a page reports
 * that it is ready, when the setting is switched on, or at the latest after a fixed time, so
 * `start` can be called more than once.
 */
import { DURATION } from '../../util/constants';
import { Errors } from '../../util/describe_error';
import { log } from '../../util/logger';
import type { AppRuntime } from '../runtime';
import { userConfig } from '../settings/stores';
import { type CheckOptions, createUpdateCheck } from '../updater/check_for_updates';
import * as client from '../updater/update_client';
import * as dialogs from '../updater/update_dialogs';
import {
  getLatestRelease,
  isReadyForUpdates,
  setLatestRelease,
  start,
  stop,
} from '../updater/updater';
import type { ShellActions } from './shell_actions';

/** After this time, updates can be installed even if the page has not reported that it is ready. */
const READY_AFTER = 10 * DURATION.MINUTES;

export function serveUpdates(runtime: AppRuntime, { restart }: ShellActions): void {
  const checkForUpdates = createUpdateCheck({
    ...client,
    ...dialogs,
    // Undefined as long as no release is known.
    getLatestVersion: () => getLatestRelease()?.[0],
    restart,
  });
  const check = async (options: CheckOptions) => {
    const name = options.force ? 'force-update-check' : 'trigger-update-check';
    if (!isReadyForUpdates() || !client.canAutoUpdate()) {
      const reason = isReadyForUpdates() ? 'cannot auto update' : 'not ready for updates yet';
      log.info(`[updater] ${name}: ${reason}, skipping`);
      return false;
    }
    try {
      // The `await` is needed here. Without it, a rejected check would bypass the `catch` and
      // reach the page as an error.
      return await checkForUpdates(options);
    } catch (error) {
      log.error(`[updater] ${name} ${Errors.toString(error)}`);
      return false;
    }
  };
  runtime.handle('force-update-check', () => check({ force: true }));
  runtime.handle('trigger-update-check', () => check({ triggeredByNewRelease: true }));
  runtime.listen('set-release-from-file-server', (_window, version, channel) =>
    setLatestRelease(version, channel),
  );
  runtime.handle('set-auto-update-setting', (_window, value) => {
    userConfig.set('autoUpdate', value);
    if (value) start();
    else stop();
  });
  runtime.listen('ready-for-updates', start);
  // `unref` keeps this timer from holding the process open.
  setTimeout(start, READY_AFTER).unref();
}
