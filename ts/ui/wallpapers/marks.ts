/** Small drawings as SVG paths. Their centre is at 0, 0. */
export interface Mark {
  /**
   * The path that is stroked with the context's current line style.
   */
  lines: string;
  /** The path of the filled parts. */
  dots?: string;
}

interface Place {
  x: number;
  y: number;
  /** How many pixels one unit of the mark's paths takes. */
  radius: number;
  /**
   * Clockwise, because y points down on a canvas. If it is missing, the mark is not turned.
   */
  degrees?: number;
}

export function drawMark(
  context: CanvasRenderingContext2D,
  { lines, dots }: Mark,
  { x, y, radius, degrees = 0 }: Place,
): void {
  // A point of the path is scaled first, then turned, then moved. With x 100, y 50, radius 20 and
  // 90 degrees, the point 1, 0 becomes 20, 0, then 0, 20, and ends at 100, 70.
  const matrix = new DOMMatrix().translate(x, y).rotate(degrees).scale(radius);
  const place = (path: string) => {
    const placed = new Path2D();
    // Transforms the path and not the context, so the line width stays the same for every radius.
    placed.addPath(new Path2D(path), matrix);
    return placed;
  };
  context.stroke(place(lines));
  if (dots) context.fill(place(dots));
}

/**
 * Goes clockwise from the top edge, with x and y as the top left corner. The radius may be at most
 * half of the shorter side, or `across` or `down` turns negative.
 */
export function box(x: number, y: number, width: number, height: number, radius: number): string {
  const [across, down] = [width - 2 * radius, height - 2 * radius];
  const turn = (dx: number, dy: number) => `a${radius} ${radius} 0 0 1 ${dx} ${dy}`;
  return [
    `M${x + radius} ${y}h${across}${turn(radius, radius)}v${down}${turn(-radius, radius)}`,
    `h${-across}${turn(-radius, -radius)}v${-down}${turn(radius, -radius)}Z`,
  ].join('');
}

export function ring(x: number, y: number, rx: number, ry = rx): string {
  // Two half turns are needed, because SVG leaves out an arc that ends where it starts.
  const half = `a${rx} ${ry} 0 1 1`;
  return `M${x - rx} ${y}${half} ${2 * rx} 0${half} ${-2 * rx} 0Z`;
}

/** Returns the path of a star with four points and concave sides. */
export function sparkle(x: number, y: number, radius: number): string {
  const bend = 0.18 * radius;
  return [
    `M${x} ${y - radius}`,
    `Q${x + bend} ${y - bend} ${x + radius} ${y}`,
    `Q${x + bend} ${y + bend} ${x} ${y + radius}`,
    `Q${x - bend} ${y + bend} ${x - radius} ${y}`,
    `Q${x - bend} ${y - bend} ${x} ${y - radius}Z`,
  ].join('');
}

export function buildRays(count: number, from: number, to: number): string {
  return Array.from({ length: count }, (_, index) => {
    // The first ray points right and the others follow clockwise: four rays point right, down,
    // left and up.
    const angle = (index * 2 * Math.PI) / count;
    const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
    return `M${from * dx} ${from * dy}L${to * dx} ${to * dy}`;
  }).join('');
}
