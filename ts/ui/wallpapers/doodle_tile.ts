/**
 * The wallpaper "Zelto Doodle": drawings about the product and Nigeria, with small marks scattered between
 * them.
 */
import { DOODLES } from './doodles';
import { drawMark, type Mark, ring, sparkle } from './marks';
import { Rand } from './rand';
import { drawTile, setInk } from './tile';

type Context = CanvasRenderingContext2D;

export const DOODLE_TILE = 344;
const SEED = 28_282;
const COLUMNS = 5;
const ROWS = 6;
const FILLER_COUNT = 46;
const FILLERS: Mark[] = [
  { lines: '', dots: ring(0, 0, 0.45) },
  { lines: ring(0, 0, 1) },
  { lines: 'M-1 0H1M0-1V1' },
  { lines: 'M-1.6 0Q-.8-1 0 0Q.8 1 1.6 0' },
  { lines: sparkle(0, 0, 1.3) },
];

const DARK = { ground: '#0B1117', ink: '#1A2530', filler: '#151E27' };
const LIGHT = { ground: '#E7EDF3', ink: '#BFCCD9', filler: '#CBD6E1' };

/**
 * Returns the URL of the tile with the drawings. All random numbers come from one seed, so another order of
 * the calls would change the picture.
 */
export function doodleTileUrl(isDark: boolean): string {
  const colors = isDark ? DARK : LIGHT;
  return drawTile(DOODLE_TILE, isDark, (context, size, ratio) => {
    const rand = new Rand(SEED);
    context.fillStyle = colors.ground;
    context.fillRect(0, 0, size, size);
    setInk(context, colors.ink, 1.7 * ratio);
    drawDoodles(context, size, ratio, rand);
    setInk(context, colors.filler, 1.3 * ratio);
    for (let count = 0; count < FILLER_COUNT; count++) {
      const [x, y] = [rand.range(0, size), rand.range(0, size)];
      const mark = FILLERS[rand.int(FILLERS.length)];
      const radius = 3 * ratio * rand.range(0.8, 1.3);
      drawWrapped(size, x, y, 3 * radius, place => drawMark(context, mark, { ...place, radius }));
    }
  });
}

/** Draws one doodle in each cell. Every other row is shifted to the side. */
function drawDoodles(context: Context, size: number, ratio: number, rand: Rand): void {
  const [width, height] = [size / COLUMNS, size / ROWS];
  for (const [index, doodle] of shuffle(DOODLES, rand).entries()) {
    const [column, row] = [index % COLUMNS, Math.floor(index / COLUMNS)];
    const shift = row % 2 === 1 ? width / 4 : 0;
    const x = (column + 0.5 + rand.range(-0.22, 0.22)) * width + shift;
    const y = (row + 0.5 + rand.range(-0.2, 0.2)) * height;
    const radius = 12.5 * ratio * rand.range(0.85, 1.15);
    const degrees = rand.range(-24, 24);
    drawWrapped(size, x, y, 2.2 * radius, place =>
      drawMark(context, doodle, { ...place, radius, degrees }),
    );
  }
}

function shuffle<Item>(items: Item[], rand: Rand): Item[] {
  const shuffled = [...items];
  for (let index = items.length - 1; index > 0; index--) {
    const other = rand.int(index + 1);
    [shuffled[index], shuffled[other]] = [shuffled[other], shuffled[index]];
  }
  return shuffled;
}

/**
 * Draws a shape. If it crosses an edge of the tile, draws it again at the opposite edge, so that the tiles
 * join without seams.
 */
function drawWrapped(
  size: number,
  x: number,
  y: number,
  reach: number,
  draw: (place: { x: number; y: number }) => void,
): void {
  const repeat = (at: number) =>
    [at - size, at, at + size].filter(copy => copy + reach >= 0 && copy - reach <= size);
  for (const copyX of repeat(x)) for (const copyY of repeat(y)) draw({ x: copyX, y: copyY });
}
