/** What is drawn here once is repeated over the whole conversation, as sharp as the screen shows it. */
type Context = CanvasRenderingContext2D;

/** By side, darkness and pixel ratio. */
const urls = new Map<string, string>();

/** In steps of a half, so that there are few. */
function getTileRatio(): number {
  return Math.max(Math.round(devicePixelRatio * 2) / 2, 1);
}

/** Gives the picture's address, or an empty text where nothing can be drawn. */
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
