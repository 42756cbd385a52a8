/** Asks the file server for the latest version and tells the main process. */
import { SettingsKey } from '../data/settings_key';
import { UserUtils } from '../identity/user';
import { getMainProcess } from '../shared/main_process';
import { isReleaseChannel } from '../shared/release_channels';
import { DURATION } from '../util/constants';
import { Errors } from '../util/describe_error';
import { log } from '../util/logger';
import { getLatestReleaseFromFileServer } from './file_server/file_server_api';

const INTERVAL = 30 * DURATION.MINUTES;

let lastFetchedAt = Number.MIN_SAFE_INTEGER;

/**
 * Looks up the latest release and tells the main process about it. Returns its version, or null. Does nothing
 * for 30 minutes after a success, unless `force` is set.
 */
async function fetchReleaseFromFSAndUpdateMain(
  userEd25519SecretKey: Uint8Array,
  force = false,
): Promise<string | null> {
  try {
    log.info('[updater] about to fetchReleaseFromFSAndUpdateMain');
    const elapsed = performance.now() - lastFetchedAt;
    if (!force && elapsed < INTERVAL) {
      const minutes = Math.floor(elapsed / DURATION.MINUTES);
      log.debug(`[updater] fetched ${minutes} minutes ago, skipping until that is at least 30`);
      return null;
    }
    const release = await getLatestReleaseFromFileServer(userEd25519SecretKey);
    if (!release) {
      log.info('[updater] no new release found on fileserver');
      return null;
    }
    const [version, channel] = release;
    log.info(
      `[updater] renderer process fetched from the ${channel} release channel on the fileserver: ${version}`,
    );
    if (typeof version !== 'string' || !version || !isReleaseChannel(channel)) return null;
    lastFetchedAt = performance.now();
    tellMainProcess(version, channel, force);
    return version;
  } catch (error) {
    log.warn(`[updater] ${Errors.toString(error)}`);
    return null;
  }
}

/** Looks up the latest release, unless automatic updates are off. */
export async function fetchLatestReleaseFromFileServerIfEnabled(): Promise<void> {
  if (!window.getSettingValue(SettingsKey.settingsAutoUpdate)) return;
  const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
  if (privKeyBytes?.length) void fetchReleaseFromFSAndUpdateMain(privKeyBytes);
}

/**
 * Tells the main process the latest version, and lets it check for an update. After a forced request the
 * caller starts that check itself, because it needs the result.
 */
function tellMainProcess(version: string, channel: string, isForced: boolean): void {
  const main = getMainProcess();
  main.notify('set-release-from-file-server', version, channel);
  main.notify('ready-for-updates');
  if (!isForced) void main.call('trigger-update-check').catch(() => {});
}

export const fetchLatestRelease = {
  fetchReleaseFromFileServerInterval: INTERVAL,
  fetchReleaseFromFSAndUpdateMain,
};
