/**
 * The theme of the main window: the one that the user has chosen, or a dark or light one, like the desktop's.
 */
import { SettingsKey } from '../data/settings_key';
import { Storage } from '../data/storage';
import { keepWallpaperSharp } from '../ui/look/wallpaper';
import type { Look } from '../ui/themes/current_theme';
import { setLookKeeper } from '../ui/themes/look_keeper';
import { ensureThemeConsistency, matchDesktop, showLook } from '../ui/themes/switch_theme';
import { isPrimaryColorId } from '../ui/themes/tables/primary_colors';
import { isThemeId } from '../ui/themes/theme_ids';
import { log } from '../util/logger';
import { call, listen } from './connect';

const PRIMARY_COLOR_ITEM = 'primary-color-setting';
const WALLPAPER_KEY = 'zelto-chat-wallpaper';
const HAS_FIRST_LOOK_ITEM = 'dudizuz-look-v2';
const FIRST_LOOK: Look = { theme: 'classic-light', primaryColor: 'blue' };

setLookKeeper({
  save: saveLook,
  prefersDark: () => call('get-native-theme'),
  readWallpaper: () => Storage.get(WALLPAPER_KEY),
  saveWallpaper: id => Storage.put(WALLPAPER_KEY, id),
});
keepWallpaperSharp();
listen('native-theme-update', prefersDark => {
  if (isFollowingDesktop()) matchDesktop(prefersDark);
});

/**
 * Applies the theme. Call it after loading the settings and before the first screen, and again after the
 * settings were deleted.
 */
export async function startLook(): Promise<void> {
  await adoptZeltoLookOnce().catch(error => log.error('could not save the default theme', error));
  const theme = Storage.get(SettingsKey.settingsTheme);
  const primaryColor = Storage.get(PRIMARY_COLOR_ITEM);
  showLook({
    theme: isThemeId(theme) ? theme : FIRST_LOOK.theme,
    primaryColor: isPrimaryColorId(primaryColor) ? primaryColor : FIRST_LOOK.primaryColor,
  });
  // If the theme follows the desktop, don't wait for the desktop's answer, which may take a while.
  if (isFollowingDesktop()) void ensureThemeConsistency();
}

/**
 * Sets the default theme only once: at the first start, or after an update from an older version.
 */
async function adoptZeltoLookOnce(): Promise<void> {
  if (Storage.get(HAS_FIRST_LOOK_ITEM)) return;
  await Storage.put(SettingsKey.hasFollowSystemThemeEnabled, false);
  await saveLook(FIRST_LOOK);
  await Storage.put(HAS_FIRST_LOOK_ITEM, true);
}

async function saveLook({ theme, primaryColor }: Look): Promise<void> {
  await Promise.all([
    Storage.put(SettingsKey.settingsTheme, theme),
    Storage.put(PRIMARY_COLOR_ITEM, primaryColor),
  ]);
}

function isFollowingDesktop(): boolean {
  return Storage.getBoolOr(SettingsKey.hasFollowSystemThemeEnabled, false);
}
