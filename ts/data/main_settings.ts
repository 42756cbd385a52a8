/** Changes settings that the main process uses as well. */
import { tell } from '../shared/events';
import { ToastUtils } from '../shared/notices';
import { log } from '../util/logger';
import { SettingsKey } from './settings_key';
import { Storage } from './storage';

/** Switches the access to microphone and camera on or off. Switching it off also switches calls off. */
export async function toggleMediaPermissions(): Promise<void> {
  const isAllowed = window.getMediaPermissions();
  if (isAllowed && window.getCallMediaPermissions()) {
    log.info('toggleMediaPermissions : forcing callPermissions to false');
    await toggleCallMediaPermissionsTo(false);
  }
  if (!isAllowed) window.askForMediaAccess();
  const saving = window.setMediaPermissions(!isAllowed);
  tell('mediaPermissionsChanged');
  await saving;
}

export async function toggleCallMediaPermissionsTo(enabled: boolean): Promise<void> {
  if (window.getCallMediaPermissions() === enabled) return;
  if (enabled) {
    window.askForMediaAccess();
    log.info('toggleCallMediaPermissionsTo : forcing audio/video to true');
    await window.setMediaPermissions(true);
  }
  const saving = window.setCallMediaPermissions(enabled);
  tell('mediaPermissionsChanged');
  await saving;
}

export const isMenuBarHidden = () => Storage.getBoolOr(SettingsKey.settingsMenuBar, true);

export async function toggleMenuBar(): Promise<void> {
  const isHidden = !isMenuBarHidden();
  await Storage.put(SettingsKey.settingsMenuBar, isHidden);
  window.setAutoHideMenuBar(isHidden);
}

export async function toggleSpellCheck(): Promise<void> {
  const isEnabled = Storage.getBoolOr(SettingsKey.settingsSpellCheck, true);
  await Storage.put(SettingsKey.settingsSpellCheck, !isEnabled);
  ToastUtils.pushRestartNeeded();
}

/** Saves a setting in the database and in the main process. If one of them fails, changes neither. */
export async function saveWithMain(
  key: string,
  value: boolean,
  saveInMain: (value: boolean) => Promise<void>,
): Promise<void> {
  await Storage.put(key, value);
  try {
    await saveInMain(value);
  } catch (error) {
    await Storage.put(key, !value);
    throw error;
  }
}
