/**
 * Builds the CSS background of each wallpaper. Its values are lists with one entry per layer, the top one
 * first.
 */
import { ADIRE_TILE, adireTileUrl } from './adire_tile';
import { DOODLE_TILE, doodleTileUrl } from './doodle_tile';

export const WALLPAPERS = [
  { id: 'doodle', label: 'Zelto Doodle', blurb: 'Hand-drawn Zelto and Naija motifs' },
  { id: 'adire', label: 'Adire', blurb: 'Indigo tie-dye patterns' },
  { id: 'aurora', label: 'Aurora', blurb: 'Soft colour light' },
  { id: 'plain', label: 'Plain', blurb: 'No pattern' },
] as const;

export type WallpaperId = (typeof WALLPAPERS)[number]['id'];

interface WallpaperStyle {
  color: string;
  image: string;
  size: string;
  repeat: string;
}

interface Layer {
  image: string;
  /** The side length of a tile in pixels. If it is missing, the layer fills the whole area. */
  side?: number;
}

const AURORA_LIGHTS = [
  { at: '15% 18%', color: '10, 124, 255', dark: 0.22, light: 0.2, end: '55%' },
  { at: '95% 48%', color: '139, 92, 246', dark: 0.18, light: 0.15, end: '55%' },
  { at: '30% 92%', color: '20, 184, 166', dark: 0.16, light: 0.14, end: '60%' },
];

export function wallpaperCss(id: string, isDark: boolean): WallpaperStyle {
  const ground = isDark ? '#0B1117' : '#E7EDF3';
  switch (id) {
    case 'adire':
      return paint(isDark ? '#0A1026' : '#DDE3F3', [
        ...buildTile(adireTileUrl(isDark), ADIRE_TILE),
        { image: `linear-gradient(${isDark ? '#0E1530, #0A1026' : '#E6EAF7, #DDE3F3'})` },
      ]);
    case 'aurora':
      return paint(isDark ? '#0B1220' : '#E6ECF7', [
        ...AURORA_LIGHTS.map(({ at, color, dark, light, end }) => {
          const center = `rgba(${color}, ${isDark ? dark : light})`;
          return { image: `radial-gradient(circle at ${at}, ${center}, transparent ${end})` };
        }),
        { image: `linear-gradient(${isDark ? '#070B14, #0B1220' : '#EFF3FB, #E6ECF7'})` },
      ]);
    case 'plain':
      return paint(ground, []);
    default:
      return paint(ground, buildTile(doodleTileUrl(isDark), DOODLE_TILE));
  }
}

/** Returns a layer that repeats the tile, or no layer if the tile could not be drawn. */
function buildTile(url: string, side: number): Layer[] {
  return url ? [{ image: `url(${url})`, side }] : [];
}

function paint(color: string, layers: Layer[]): WallpaperStyle {
  if (layers.length === 0) return { color, image: 'none', size: 'auto', repeat: 'no-repeat' };
  const join = (describe: (layer: Layer) => string) => layers.map(describe).join(', ');
  return {
    color,
    image: join(({ image }) => image),
    size: join(({ side }) => (side ? `${side}px ${side}px` : '100% 100%')),
    repeat: join(({ side }) => (side ? 'repeat' : 'no-repeat')),
  };
}
