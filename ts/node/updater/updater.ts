/**
 * Stores whether updates can be installed yet, and which release is the latest. `channels/updates.ts` runs
 * the checks.
 */
import { isReleaseChannel, type ReleaseChannel } from '../../shared/release_channels';
import { log } from '../../util/logger';

let isStarted = false;
/** The latest version according to the file server. A page sets it. */
let latestRelease: [version: string, channel: ReleaseChannel] | undefined;

export function start(): void {
  if (isStarted) return;
  isStarted = true;
  log.info('[updater] start: no auto-updates (Zelto App Desktop)');
}

export function stop(): void {
  isStarted = false;
}

export function isReadyForUpdates(): boolean {
  return isStarted;
}

export function setLatestRelease(version: string, channel: string): void {
  if (!version || !isReleaseChannel(channel)) {
    log.warn(
      `[updater] set-release-from-file-server: invalid release information, version=${version} or channel=${channel}`,
    );
    return;
  }
  latestRelease = [version, channel];
}

export function getLatestRelease() {
  return latestRelease;
}
