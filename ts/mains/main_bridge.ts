/**
 * Sets the properties of `window` in the main window: settings, functions of the window, and calls to the
 * main process.
 */
import { setZoomFactor } from '../../runtime/page';
import { initData } from '../data/data_init';
import { SettingsKey } from '../data/settings_key';
import { Storage } from '../data/storage';
import { getSeedNodeList } from '../network/network_settings';
import { getApplicationInfo, getOSRelease } from '../shared/application_info';
import { tell } from '../shared/events';
import { saveLogToDesktop } from '../shared/page_logger';
import { ZOOM_FACTOR } from '../util/constants';
import { defaultBooleanFeatureFlags, defaultDataFeatureFlags } from '../util/default_feature_flags';
import { installFeatureFlags } from '../util/feature_flags';
import { log } from '../util/logger';
import { watchWindowFocus } from '../util/window_focus';
import { call, handle, listen, notify, startRecord } from './connect';

const { name, environment, appInstance, version, commitHash } = startRecord;
const HAS_TEXT_MENU = 'textarea, input, div, [contenteditable="true"], a';

const bridge = {
  platform: startRecord.platform,
  versionInfo: { environment, version, commitHash, appInstance },
  /** True while the computer is connected to a network. The debug menu can change it, too. */
  isOnline: true,

  getTitle: () =>
    [name, environment === 'production' ? '' : environment, appInstance]
      .filter(Boolean)
      .join(' - '),
  getEnvironment: () => environment,
  getAppInstance: () => appInstance,
  getVersion: () => version,
  getCommitHash: () => commitHash,
  getGiphyApiKey: () => startRecord.giphyApiKey,
  getNodeVersion: () => startRecord.nodeVersion,
  getOSRelease: () => getOSRelease(startRecord),
  getSeedNodeList,
  getUserKeys,
  saveLog: saveLogToDesktop,

  updateZoomFactor(): void {
    const percentage = Number(bridge.getSettingValue(ZOOM_FACTOR.SETTING)) || ZOOM_FACTOR.DEFAULT;
    void bridge.setZoomFactor(percentage / 100);
  },
  setZoomFactor,

  /**
   * Changes or removes the password. Resolves to the hash of the new password, to null if there is none now,
   * or to an error text.
   */
  async setPassword(passPhrase: string | null, oldPhrase: string | null) {
    return call('set-password', passPhrase, oldPhrase);
  },
  async onTryPassword(passPhrase: string): Promise<void> {
    const refusal = await call('password-recovery-phrase', passPhrase);
    if (refusal) throw refusal;
  },

  setStartInTray: (value: boolean) => call('start-in-tray-on-start', value),
  getStartInTray: () => call('get-start-in-tray'),
  setOpengroupPruning: (value: boolean) => call('set-opengroup-pruning', value),
  getOpengroupPruning: () => call('get-opengroup-pruning'),

  showWindow(): void {
    log.info('show window');
    notify('show-window');
  },
  /**
   * Does nothing, because only Microsoft Windows flashes the frame of a window. Other systems show
   * notifications.
   */
  drawAttention(): void {},
  /** Does nothing, because only macOS asks the user for access to the microphone and the camera. */
  askForMediaAccess(): void {},
  /** Opens a web page in the system's browser. Ignores URLs of other kinds. */
  openExternal: (url: string) => notify('open-external', url),
  /** Opens the folder with the user's data in the file manager. */
  openStorageProfile: () => notify('open-storage-profile'),
  /**
   * Hides the menu bar until Alt is pressed. The bar is never removed, because only its menu opens "About".
   */
  setAutoHideMenuBar: (value: boolean) => notify('set-auto-hide-menu-bar', value),
  closeAbout: () => notify('close-about'),
  readyForUpdates: () => notify('ready-for-updates'),
  restart(): void {
    log.info('restart');
    notify('restart');
  },

  /** Returns the value of a setting. If `comparisonValue` is true, converts it to a boolean. */
  getSettingValue(id: string, comparisonValue?: unknown): unknown {
    if (id === SettingsKey.mediaPermissions) return bridge.getMediaPermissions();
    if (id === SettingsKey.callMediaPermissions) return bridge.getCallMediaPermissions();
    if (id === SettingsKey.settingsAutoUpdate) return bridge.getAutoUpdateEnabled();
    const value = Storage.get(id);
    return comparisonValue ? Boolean(value) === comparisonValue : value;
  },
  async setSettingValue(id: string, value: unknown): Promise<void> {
    if (id === SettingsKey.settingsAutoUpdate) await bridge.setAutoUpdateEnabled(Boolean(value));
    else await Storage.put(id, value);
  },

  // The main process stores the settings that the next functions read and write.
  getMediaPermissions: () => startRecord.mediaPermissions,
  getCallMediaPermissions: () => startRecord.callMediaPermissions,
  getAutoUpdateEnabled: () => startRecord.autoUpdate,
  setMediaPermissions: (value: boolean) =>
    saveInMain('mediaPermissions', 'set-media-permissions', value),
  setCallMediaPermissions: (value: boolean) =>
    saveInMain('callMediaPermissions', 'set-call-media-permissions', value),
  setAutoUpdateEnabled: (value: boolean) =>
    saveInMain('autoUpdate', 'set-auto-update-setting', value),
  /** Like `setImmediate` of Node.js: runs the task after the current code and before timers. */
  nodeSetImmediate<Args extends unknown[]>(task: (...args: Args) => void, ...args: Args): void {
    void scheduler.postTask(() => task(...args), { priority: 'user-blocking' });
  },
  clipboard: {
    writeText: (text: string) => navigator.clipboard.writeText(text),
    readText: () => navigator.clipboard.readText(),
  },
};

type Bridge = typeof bridge;

declare global {
  interface Window extends Bridge {
    /** `shutdown` finishes the page's work before the application closes. Set in `start_page.tsx`. */
    Events?: { shutdown(): Promise<void> };
  }
}

initData();
installFeatureFlags(defaultBooleanFeatureFlags, defaultDataFeatureFlags);
Object.assign(window, bridge);
// Prevent the browser from opening windows. Pages open web addresses with `openExternal` instead.
window.open = () => null;
window.addEventListener('contextmenu', filterContextMenu);
watchWindowFocus();
listen('zoom-chosen', factor => {
  void bridge.setSettingValue(ZOOM_FACTOR.SETTING, Math.round(factor * 100));
});
listen('window-hidden', () => tell('windowHidden'));
listen('started-again', () => tell('startedAgain'));
listen('deployment-found', deployment => Object.assign(startRecord, { deployment }));
handle('additional-log-data-request', () => getApplicationInfo(startRecord, navigator.userAgent));
handle('get-ready-for-shutdown', async () => {
  if (window.Events) await window.Events.shutdown();
  else log.error('shutdown requested before the page had started');
});
if (startRecord.hasProxy) log.info('Using provided proxy url');

/** Blocks the browser's context menu, except for text and links. */
function filterContextMenu(event: MouseEvent): void {
  const target = event.target as Element;
  const hasSelection = Boolean(window.getSelection()?.toString());
  if (!target.closest(HAS_TEXT_MENU) && !hasSelection) event.preventDefault();
}

const SETTING_IDS = {
  mediaPermissions: SettingsKey.mediaPermissions,
  callMediaPermissions: SettingsKey.callMediaPermissions,
  autoUpdate: SettingsKey.settingsAutoUpdate,
} as const;

/**
 * Saves a setting in the main process. Changes the page's copy at once. If saving fails, restores the old
 * value and rejects.
 */
async function saveInMain(
  key: keyof typeof SETTING_IDS,
  channel: 'set-media-permissions' | 'set-call-media-permissions' | 'set-auto-update-setting',
  value: boolean,
): Promise<void> {
  const old = startRecord[key];
  const change = (newValue: boolean) => {
    startRecord[key] = newValue;
    tell('settingChanged', { id: SETTING_IDS[key], value: newValue });
  };
  change(value);
  try {
    await call(channel, value);
  } catch (error) {
    change(old);
    throw error;
  }
}

/** Returns our account id, and the blinded id that we show to the file server in its place. */
async function getUserKeys(): Promise<{ id: string; vbid: string }> {
  // Load these modules only when they are needed, because that is rare, and they are a large part of the
  // page's code.
  const [{ UserUtils }, { BlindingActions }] = await Promise.all([
    import('../identity/user'),
    import('../webworker/wrappers/static_wrappers'),
  ]);
  const keyPair = await UserUtils.getUserED25519KeyPairBytes();
  const ed25519SecretKey = keyPair.privKeyBytes;
  return {
    id: UserUtils.getOurPubKeyStrFromCache(),
    vbid: await BlindingActions.blindVersionPubkey({ ed25519SecretKey }),
  };
}
