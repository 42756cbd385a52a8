/** Reads and applies the wallpaper of conversations. */
import { getTheme } from '../themes/current_theme';
import { getLookKeeper } from '../themes/look_keeper';
import { checkDarkTheme } from '../themes/theme_ids';
import { listenToPixelRatio } from '../wallpapers/pixel_ratio';
import { type WallpaperId, wallpaperCss } from '../wallpapers/wallpaper_css';

const RECOGNISED: unknown[] = ['adire', 'aurora', 'plain'] satisfies WallpaperId[];

export function chosenWallpaper(): WallpaperId {
  const id = getLookKeeper()?.readWallpaper();
  return RECOGNISED.includes(id) ? (id as WallpaperId) : 'doodle';
}

export async function chooseWallpaper(id: WallpaperId): Promise<void> {
  await getLookKeeper()?.saveWallpaper(id);
  applyWallpaper(checkDarkTheme(getTheme()));
}

/** Creates the wallpaper again when the pixel ratio changes, since its patterns depend on that. */
export function keepWallpaperSharp(): void {
  listenToPixelRatio(() => applyWallpaper(checkDarkTheme(getTheme())));
}

/**
 * Sets the CSS variables for the wallpaper. They are separate from the theme's variables, because those are
 * often set again, and the wallpaper's image is a long string.
 */
export function applyWallpaper(isDark: boolean): void {
  // Skip the small windows: they show no conversations, and have no access to the settings.
  if (!getLookKeeper()) return;
  const { image, size, repeat, color } = wallpaperCss(chosenWallpaper(), isDark);
  const { style } = document.documentElement;
  style.setProperty('--zl-wallpaper', image);
  style.setProperty('--zl-wallpaper-size', size);
  style.setProperty('--zl-wallpaper-repeat', repeat);
  style.setProperty('--zl-wallpaper-color', color);
}
