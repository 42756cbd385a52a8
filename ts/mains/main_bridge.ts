/**
 * What the main window's page finds on its `window`: settings, the window itself, and what the main
 * process does for it.
 */
import { addAccelerator, setZoomFactor } from '../../runtime/page';
import { initData } from '../data/data_init';
import { Storage } from '../data/storage';
import { getSeedNodeList } from '../network/network_settings';
import { getApplicationInfo, getOSRelease } from '../shared/application_info';
import { saveLogToDesktop } from '../shared/page_logger';
import { ZOOM_FACTOR } from '../util/constants';
import { defaultBooleanFeatureFlags, defaultDataFeatureFlags } from '../util/default_feature_flags';
import { installFeatureFlags } from '../util/feature_flags';
import { log } from '../util/logger';
import { watchWindowFocus } from '../util/window_focus';
import { call, handle, listen, notify, startRecord } from './connect';
import { filterContextMenu } from './context_menu_filter';

const { name, environment, appInstance, version, commitHash } = startRecord;

const bridge = {
  platform: startRecord.platform,
  versionInfo: { environment, version, commitHash, appInstance },
  /** the page's own flag, which its start-up and the debug menu change */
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

  /** Resolves with the new hash, with nothing after a removal, or with what went wrong. */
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
  /** Windows would flash the frame. Other desktops have the notification for this. */
  drawAttention(): void {},
  /** macOS would ask the user for microphone and camera. Other systems leave that to us. */
  askForMediaAccess(): void {},
  /** A web address, in the system browser; any other is refused. */
  openExternal: (url: string) => notify('open-external', url),
  /** The user-data folder, in the file manager. */
  openStorageProfile: () => notify('open-storage-profile'),
  /** The one way to hide the menu bar: Alt still shows it, and nothing else leads to "About". */
  setAutoHideMenuBar: (value: boolean) => notify('set-auto-hide-menu-bar', value),
  closeAbout: () => notify('close-about'),
  readyForUpdates: () => notify('ready-for-updates'),
  restart(): void {
    log.info('restart');
    notify('restart');
  },

  /** With a comparison value that counts as true, tells whether the setting does so too. */
  getSettingValue(id: string, comparisonValue?: unknown): unknown {
    if (id === 'media-permissions') return bridge.getMediaPermissions();
    if (id === 'call-media-permissions') return bridge.getCallMediaPermissions();
    if (id === 'auto-update') return bridge.getAutoUpdateEnabled();
    const value = Storage.get(id);
    return comparisonValue ? Boolean(value) === comparisonValue : value;
  },
  async setSettingValue(id: string, value: unknown): Promise<void> {
    if (id === 'auto-update') await bridge.setAutoUpdateEnabled(Boolean(value));
    else await Storage.put(id, value);
  },

  // the main process saves these
  getMediaPermissions: () => startRecord.mediaPermissions,
  getCallMediaPermissions: () => startRecord.callMediaPermissions,
  getAutoUpdateEnabled: () => startRecord.autoUpdate,
  setMediaPermissions: (value: boolean) =>
    saveInMain('mediaPermissions', 'set-media-permissions', value),
  setCallMediaPermissions: (value: boolean) =>
    saveInMain('callMediaPermissions', 'set-call-media-permissions', value),
  setAutoUpdateEnabled: (value: boolean) =>
    saveInMain('autoUpdate', 'set-auto-update-setting', value),
  /** Like the one of Node.js: after what is under way, and before any timer. */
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
    /** what the page's start-up offers to the rest; missing until then */
    Events?: { shutdown(): Promise<void> };
  }
}

initData();
installFeatureFlags(defaultBooleanFeatureFlags, defaultDataFeatureFlags);
Object.assign(window, bridge);
// `openExternal` is the way out
window.open = () => null;
window.addEventListener('contextmenu', filterContextMenu);
watchWindowFocus();
for (const keys of ['F5', 'Ctrl+r']) addAccelerator(keys, () => location.reload());
listen('zoom-chosen', factor => {
  void bridge.setSettingValue(ZOOM_FACTOR.SETTING, Math.round(factor * 100));
});
listen('deployment-found', deployment => Object.assign(startRecord, { deployment }));
handle('additional-log-data-request', () => getApplicationInfo(startRecord, navigator.userAgent));
handle('get-ready-for-shutdown', async () => {
  if (window.Events) await window.Events.shutdown();
  else log.error('nothing to shut down yet');
});
if (startRecord.hasProxy) log.info('Using provided proxy url');

/** The page's copy changes at once. If the value can't be saved, the old one comes back and this rejects. */
async function saveInMain(
  key: 'mediaPermissions' | 'callMediaPermissions' | 'autoUpdate',
  channel: 'set-media-permissions' | 'set-call-media-permissions' | 'set-auto-update-setting',
  value: boolean,
): Promise<void> {
  const old = startRecord[key];
  startRecord[key] = value;
  try {
    await call(channel, value);
  } catch (error) {
    startRecord[key] = old;
    throw error;
  }
}

/** Our account id, and the id under which the file server knows this device's version. */
async function getUserKeys(): Promise<{ id: string; vbid: string }> {
  // rarely asked for, and worth a good part of the page's code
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
