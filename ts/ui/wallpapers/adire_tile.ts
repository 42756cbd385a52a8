/**
 * The wallpaper "Adire": patterns of indigo cloth between stitches. It is translucent, because a gradient
 * lies below it.
 */
import { buildRays, drawMark, type Mark, ring } from './marks';
import { drawTile, setInk } from './tile';

export const ADIRE_TILE = 288;
const CELLS = 4;

const DARK = { stitch: 'rgba(143, 166, 255, 0.10)', ink: 'rgba(143, 166, 255, 0.17)' };
const LIGHT = { stitch: 'rgba(36, 57, 140, 0.10)', ink: 'rgba(36, 57, 140, 0.16)' };

/**
 * There is no entry 4, because the formula in `adireTileUrl` doesn't yield it for four rows and
 * columns. With a fifth column, row 0 would give 20 % 8 = 4 and find no motif.
 */
const MOTIFS: Record<number, Mark> = {
  0: { lines: [0.25, 0.5, 0.75, 1].map(radius => ring(0, 0, radius)).join('') },
  1: { lines: buildSpiral() },
  2: { lines: '', dots: buildGrid(2, 0.42, 0.07) },
  3: { lines: [-2, -1, 0, 1, 2].map(line => buildZigzag(line * 0.38)).join('') },
  5: { lines: ring(0, 0, 0.3) + buildRays(16, 0.45, 1) },
  6: { lines: buildGrid(1, 0.66, 0.24), dots: buildGrid(1, 0.66, 0.07) },
  7: { lines: `${[1 / 3, 2 / 3, 1].map(buildDiamond).join('')}M-1 0H1M0-1V1` },
};

export function adireTileUrl(isDark: boolean): string {
  const { stitch, ink } = isDark ? DARK : LIGHT;
  return drawTile(ADIRE_TILE, isDark, (context, size, ratio) => {
    const cell = size / CELLS;
    setInk(context, stitch, 1.2 * ratio);
    context.setLineDash([5 * ratio, 4 * ratio]);
    // Includes both edges, so four cells need five lines. The outer ones are cut in half by the
    // edge, and the next tile supplies the other half.
    for (let line = 0; line <= CELLS; line++) {
      const at = line * cell;
      context.stroke(new Path2D(`M${at} 0V${size}M0 ${at}H${size}`));
    }
    setInk(context, ink, 1.6 * ratio);
    // The context keeps its dash pattern, so without this the motifs would be dashed like the
    // stitches.
    context.setLineDash([]);
    for (let row = 0; row < CELLS; row++) {
      for (let column = 0; column < CELLS; column++) {
        // Row 0 gets the motifs 0, 5, 2, 7 and row 1 gets 3, 0, 5, 2.
        const motif = MOTIFS[(3 * row + 5 * column) % 8];
        const [x, y] = [(column + 0.5) * cell, (row + 0.5) * cell];
        drawMark(context, motif, { x, y, radius: 0.36 * cell });
      }
    }
  });
}

/** Returns the path of a spiral with three turns. */
function buildSpiral(): string {
  const end = 6 * Math.PI;
  let path = 'M0 0';
  // The radius grows evenly with the angle, to 1/3 after one turn and almost 1 at the end.
  for (let angle = 0.15; angle < end; angle += 0.15) {
    const radius = angle / end;
    path += `L${radius * Math.cos(angle)} ${radius * Math.sin(angle)}`;
  }
  return path;
}

/**
 * A reach of 2 gives five places on each axis, thus 25 rings.
 */
function buildGrid(reach: number, distance: number, radius: number): string {
  const places = Array.from({ length: 2 * reach + 1 }, (_, index) => (index - reach) * distance);
  return places.flatMap(x => places.map(y => ring(x, y, radius))).join('');
}

function buildZigzag(y: number): string {
  const points = Array.from({ length: 8 }, (_, index) => {
    return `L${-1 + (index + 1) / 4} ${y + (index % 2 === 0 ? -0.14 : 0.14)}`;
  });
  return `M-1 ${y}${points.join('')}`;
}

function buildDiamond(half: number): string {
  return `M0 ${-half}L${half} 0L0 ${half}L${-half} 0Z`;
}
