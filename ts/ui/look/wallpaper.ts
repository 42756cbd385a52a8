/** Which picture lies behind the messages of a conversation. */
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

/** Its patterns are drawn for the pixels of the screen. */
export function keepWallpaperSharp(): void {
  listenToPixelRatio(() => applyWallpaper(checkDarkTheme(getTheme())));
}

/** Not among the theme's variables: a picture is a long text, and that rule is often written anew. */
export function applyWallpaper(isDark: boolean): void {
  // without a keeper there are no conversations either
  if (!getLookKeeper()) return;
  const { image, size, repeat, color } = wallpaperCss(chosenWallpaper(), isDark);
  const { style } = document.documentElement;
  style.setProperty('--zl-wallpaper', image);
  style.setProperty('--zl-wallpaper-size', size);
  style.setProperty('--zl-wallpaper-repeat', repeat);
  style.setProperty('--zl-wallpaper-color', color);
}
