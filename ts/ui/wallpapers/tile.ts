/**
 * Draws the image that a wallpaper repeats over the whole conversation. It has the resolution of the screen.
 */
type Context = CanvasRenderingContext2D;

/** The cached URLs, by the tile's width, its darkness and the pixel ratio. */
const urls = new Map<string, string>();

/** Returns the pixel ratio in steps of 0.5, so that the cache stays small. */
function getTileRatio(): number {
  return Math.max(Math.round(devicePixelRatio * 2) / 2, 1);
}

/** Returns the URL of the image, or an empty text if drawing is not possible. */
export function drawTile(
  side: number,
  isDark: boolean,
  draw: (context: Context, size: number, ratio: number) => void,
): string {
  const ratio = getTileRatio();
  const key = [side, isDark, ratio].join('/');
  const known = urls.get(key);
  if (known) return known;
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d');
  if (!context) return '';
  const size = Math.round(side * ratio);
  Object.assign(canvas, { width: size, height: size });
  Object.assign(context, { lineCap: 'round', lineJoin: 'round' });
  draw(context, size, ratio);
  const url = canvas.toDataURL();
  urls.set(key, url);
  return url;
}

export function setInk(context: Context, color: string, width: number): void {
  Object.assign(context, { strokeStyle: color, fillStyle: color, lineWidth: width });
}
