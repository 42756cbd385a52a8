/**
 * Golden specks that rise and twinkle during calls with Rerod members, the owners of an elite Zeltoline. A fixed
 * seed gives them the same places each time.
 */

interface Speck {
  x: number;
  y: number;
  radius: number;
  speed: number;
  phase: number;
}

const SEED = 28;
const SWAY = 14;

export function makeSpecks(count: number): Speck[] {
  let seed = SEED;
  const draw = () => {
    seed = (seed * 16_807) % 2_147_483_647;
    return seed / 2_147_483_647;
  };
  return Array.from({ length: count }, () => ({
    x: draw(),
    y: draw(),
    radius: 0.6 + draw() * 1.8,
    speed: 0.4 + draw() * 0.8,
    phase: draw(),
  }));
}

/**
 * Draws one frame of the animation. `time` is the progress from 0 to 1, after which the animation repeats.
 */
export function drawSpecks(
  context: CanvasRenderingContext2D,
  specks: Speck[],
  { width, height, time }: { width: number; height: number; time: number },
): void {
  for (const { x, y, radius, speed, phase } of specks) {
    const angle = 2 * Math.PI * time * speed;
    const rise = (((y - time * speed + 2) % 1) + 1) % 1;
    const twinkle = 0.35 + (0.65 * (Math.sin(angle * 6 + phase * 9) + 1)) / 2;
    const centre = [
      x * width + Math.sin(angle + phase * 2 * Math.PI) * SWAY,
      rise * height,
    ] as const;
    for (const [size, opacity] of [
      [3.2 * radius, 0.18],
      [radius, 0.85],
    ]) {
      context.fillStyle = `rgba(255, 216, 119, ${opacity * twinkle})`;
      context.beginPath();
      context.arc(...centre, size, 0, 2 * Math.PI);
      context.fill();
    }
  }
}
