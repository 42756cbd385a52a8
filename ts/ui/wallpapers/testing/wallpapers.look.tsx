/*
 * Shows each wallpaper as a block 700 pixels high, with the CSS values that `wallpaperCss` returns
 * for the current theme, dark or light.
 */
import { useIsDarkTheme } from '../../themes/current_theme';
import { WALLPAPERS, wallpaperCss } from '../wallpaper_css';

export default function Wallpapers() {
  const isDark = useIsDarkTheme();
  return WALLPAPERS.map(({ id }) => {
    const { color, image, size, repeat } = wallpaperCss(id, isDark);
    const background = { backgroundColor: color, backgroundImage: image };
    const layers = { backgroundSize: size, backgroundRepeat: repeat };
    return <div key={id} style={{ height: 700, ...background, ...layers }} />;
  });
}
