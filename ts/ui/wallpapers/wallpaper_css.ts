/**
 * The background values of each wallpaper: comma-joined lists, one entry a layer, the top one first.
 * The patterns of "doodle" and "adire" are still to be drawn, so both show their bare ground.
 */
export type WallpaperId = 'doodle' | 'adire' | 'aurora' | 'plain';

export interface WallpaperStyle {
  color: string;
  image: string;
  size: string;
  repeat: string;
}

const AURORA_LIGHTS = [
  { at: '15% 18%', color: '10, 124, 255', dark: 0.22, light: 0.2, end: '55%' },
  { at: '95% 48%', color: '139, 92, 246', dark: 0.18, light: 0.15, end: '55%' },
  { at: '30% 92%', color: '20, 184, 166', dark: 0.16, light: 0.14, end: '60%' },
];

export function wallpaperCss(id: string, isDark: boolean): WallpaperStyle {
  switch (id) {
    case 'adire':
      return isDark ? paintArea('#0E1530', '#0A1026') : paintArea('#E6EAF7', '#DDE3F3');
    case 'aurora': {
      const lights = AURORA_LIGHTS.map(({ at, color, dark, light, end }) => {
        const alpha = isDark ? dark : light;
        return `radial-gradient(circle at ${at}, rgba(${color}, ${alpha}), transparent ${end})`;
      });
      return isDark
        ? paintArea('#070B14', '#0B1220', lights)
        : paintArea('#EFF3FB', '#E6ECF7', lights);
    }
    default:
      return {
        color: isDark ? '#0B1117' : '#E7EDF3',
        image: 'none',
        size: 'auto',
        repeat: 'no-repeat',
      };
  }
}

/** From one colour at the top to the other, with layers above. */
function paintArea(top: string, color: string, layers: string[] = []): WallpaperStyle {
  const image = [...layers, `linear-gradient(${top}, ${color})`].join(', ');
  return { color, image, size: '100% 100%', repeat: 'no-repeat' };
}
