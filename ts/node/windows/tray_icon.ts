import { join } from 'node:path';
import { createTray, type Tray } from '../../../runtime';
import { tEnglish, tr } from '../../localization/locale_tools';
import { isMacOS } from '../../util/os';
import type { AppWindow } from '../runtime';
import { getAppRootPath } from '../settings/app_root_path';

interface TrayOptions {
  getMainWindow: () => AppWindow | undefined;
  quit: () => void;
}

/** How long to wait before updating the menu, because windows need a moment to hide or appear. */
const WINDOW_SETTLED_MS = 300;
/** If the desktop does not show the icon within this time, it counts as having no tray. */
const TRAY_ANSWERS_WITHIN_MS = 5000;

let tray: Promise<Tray | null> | undefined;
let timeout: Promise<undefined> | undefined;
let updateMenu: (() => Promise<void>) | undefined;
let updateTimer: ReturnType<typeof setTimeout> | undefined;

/** Creates the icon unless there is one. It appears when the desktop's tray is ready. */
export function createTrayIcon({ getMainWindow, quit }: TrayOptions): void {
  if (tray) return;
  const toggle = async () => {
    const window = getMainWindow();
    if (window && (await isShown(window))) return hideInTray(window);
    await window?.show();
    updateTrayMenu();
  };
  const listItems = (isWindowShown: boolean) => [
    {
      id: 'toggleWindowVisibility',
      label: tr(isWindowShown ? 'hide' : 'show'),
      action: () => void toggle(),
    },
    { id: 'quit', label: tr('quit'), action: quit },
  ];
  const name = tEnglish('appName');
  const icon = isMacOS() ? 'vessa_icon_16.png' : 'vessa_icon_32.png';
  tray = createTray({
    id: 'zelto-app',
    title: name,
    icon: join(getAppRootPath(), 'assets/images/vessa', icon),
    items: listItems(true),
    onClick: () => void toggle(),
  });
  timeout = new Promise(resolve => {
    setTimeout(() => resolve(undefined), TRAY_ANSWERS_WITHIN_MS).unref();
  });
  void tray.then(created => {
    // If the desktop has shown no icon, try again when the setting is switched on the next time.
    if (!created) tray = undefined;
  });
  updateMenu = async () => {
    const window = getMainWindow();
    const isWindowShown = window ? await isShown(window) : false;
    (await tray)?.setItems(listItems(isWindowShown));
  };
}

/** Returns true if the user can click the icon to bring back a hidden window. */
export async function isTrayIconShown(): Promise<boolean> {
  return (await Promise.race([tray, timeout]))?.isShown() ?? false;
}

/** Hides the window, and tells its page, which ends the call and turns off the microphone and the camera. */
export async function hideInTray(window: AppWindow): Promise<void> {
  window.notify('window-hidden');
  await window.hide();
  updateTrayMenu();
}

/** Updates the first item of the icon's menu, which shows or hides the window. */
export function updateTrayMenu(): void {
  clearTimeout(updateTimer);
  updateTimer = setTimeout(() => void updateMenu?.().catch(() => {}), WINDOW_SETTLED_MS);
}

export function destroyTrayIcon(): void {
  void tray?.then(created => created?.destroy());
  tray = undefined;
  updateMenu = undefined;
}

async function isShown(window: AppWindow): Promise<boolean> {
  return (await window.getState()) !== 'minimized';
}
