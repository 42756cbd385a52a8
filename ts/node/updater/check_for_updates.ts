/** Checks for a newer version, asks the user, then downloads and installs it. */
import { gt, valid } from 'semver';
import { log } from '../../util/logger';
import { APP_VERSION } from '../settings/application_names';
import type { Release } from './release_feed';

interface UpdateParts {
  canAutoUpdate(): boolean;
  /**
   * Returns the latest version according to the file server, or undefined if we have not asked the server
   * yet.
   */
  getLatestVersion(): string | undefined;
  fetchRelease(): Promise<Release>;
  downloadRelease(release: Release): Promise<string>;
  installRelease(file: string): Promise<void>;
  restart(): Promise<void>;
  /**
   * Asks whether to download a version. Resolves to false for "later", and to undefined if there is no
   * window.
   */
  offerDownload(version: string): Promise<boolean | undefined>;
  offerRestart(): Promise<boolean | undefined>;
  showFailure(): Promise<void>;
}

export interface CheckOptions {
  /** True if the user has asked for updates. Then a declined version is offered again. */
  force?: boolean;
  /**
   * True if the file server has just returned a release. If it is newer than the version that the user has
   * declined, the user is asked again.
   */
  triggeredByNewRelease?: boolean;
}

export function createUpdateCheck(parts: UpdateParts) {
  let isUpdating = false;
  /** The version that the user has declined, or has installed without restarting the application. */
  let declinedVersion: string | undefined;

  function isDeclined({ force, triggeredByNewRelease }: CheckOptions): boolean {
    if (!declinedVersion || force) return false;
    const latest = parts.getLatestVersion();
    return !(triggeredByNewRelease && latest && gt(latest, declinedVersion));
  }

  async function check(): Promise<boolean> {
    const latest = parts.getLatestVersion();
    if (!latest || !isUpdateAvailable(latest)) {
      log.info(`[updater] the file server has no update: ${latest}`);
      return false;
    }
    const release = await parts.fetchRelease();
    if (!isUpdateAvailable(release.version)) {
      log.info('[updater] no update available');
      return false;
    }
    try {
      const isWanted = await parts.offerDownload(release.version);
      if (isWanted === undefined) return false;
      if (!isWanted) {
        log.info('[updater] download cancelled by user');
        declinedVersion = release.version;
        return true;
      }
      await parts.installRelease(await parts.downloadRelease(release));
    } catch (error) {
      await parts.showFailure();
      throw error;
    }
    if (!(await parts.offerRestart())) {
      // The new version runs after the next start. Don't download and install it again until then.
      declinedVersion = release.version;
      return false;
    }
    await parts.restart();
    return true;
  }

  /**
   * Resolves to true if the user has declined the new version, or if it is installed and the application
   * restarts.
   */
  return async function checkForUpdates(options: CheckOptions): Promise<boolean> {
    if (isUpdating || isDeclined(options)) {
      log.info('[updater] checkForUpdates is returning early', { isUpdating, declinedVersion });
      return false;
    }
    if (!parts.canAutoUpdate()) return false;
    isUpdating = true;
    try {
      return await check();
    } finally {
      isUpdating = false;
    }
  };
}

function isUpdateAvailable(version: string): boolean {
  if (valid(version)) return gt(version, APP_VERSION);
  log.error('[updater] isUpdateAvailable could not parse update version:', version);
  return false;
}
