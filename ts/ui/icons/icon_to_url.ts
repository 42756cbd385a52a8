import { useIsDarkTheme } from '../themes/current_theme';
import { getThemeValue } from '../themes/variables';
import type { IconDrawing } from './countdown_icons';
import { icons, type VessaIconType } from './icon_table';

/**
 * Returns an icon for the centre of a QR code, and the colours for the code, which is dark on light in every
 * theme.
 */
export function useIconToImageURL(iconType: VessaIconType) {
  const isDark = useIsDarkTheme();
  const text = getThemeValue('--text-primary-color');
  const ground = getThemeValue('--background-primary-color');
  const [iconColor, backgroundColor] = isDark ? [ground, text] : [text, ground];
  return { dataURL: drawIcon(icons[iconType], iconColor), iconColor, backgroundColor };
}

function drawIcon({ path, viewBox }: IconDrawing, color: string): string {
  const paths = [path].flat().map(data => `<path fill="${color}" d="${data}"/>`);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${viewBox.join(' ')}">${paths.join('')}</svg>`;
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
}
