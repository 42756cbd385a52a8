/** Switches that the main process takes part in. Each can be read again at once. */
import { tell } from '../shared/news';
import { ToastUtils } from '../shared/notices';
import { log } from '../util/logger';
import { SettingsKey } from './settings_key';
import { Storage } from './storage';

/** Without the microphone there are no calls. */
export function toggleMediaPermissions(): void {
  const isAllowed = window.getMediaPermissions();
  if (isAllowed && window.getCallMediaPermissions()) {
    log.info('toggleMediaPermissions : forcing callPermissions to false');
    toggleCallMediaPermissionsTo(false);
  }
  if (!isAllowed) window.askForMediaAccess();
  window.setMediaPermissions(!isAllowed);
  tell('mediaPermissionsChanged');
}

export function toggleCallMediaPermissionsTo(enabled: boolean): void {
  if (window.getCallMediaPermissions() === enabled) return;
  if (enabled) {
    window.askForMediaAccess();
    log.info('toggleCallMediaPermissionsTo : forcing audio/video to true');
    window.setMediaPermissions(true);
  }
  window.setCallMediaPermissions(enabled);
  tell('mediaPermissionsChanged');
}

export const isMenuBarHidden = () => Storage.getBoolOr(SettingsKey.settingsMenuBar, true);

export async function toggleMenuBar(): Promise<void> {
  const isHidden = !isMenuBarHidden();
  window.setAutoHideMenuBar(isHidden);
  await Storage.put(SettingsKey.settingsMenuBar, isHidden);
}

export const isSpellCheckEnabled = () => Storage.getBoolOr(SettingsKey.settingsSpellCheck, true);

export async function toggleSpellCheck(): Promise<void> {
  const saving = Storage.put(SettingsKey.settingsSpellCheck, !isSpellCheckEnabled());
  ToastUtils.pushRestartNeeded();
  await saving;
}
