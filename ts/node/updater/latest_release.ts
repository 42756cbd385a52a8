/** The latest version according to the file server. A page sets it. */
import { isReleaseChannel, type ReleaseChannel } from '../../shared/release_channels';
import { log } from '../../util/logger';

let latestRelease: [version: string, channel: ReleaseChannel] | undefined;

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
