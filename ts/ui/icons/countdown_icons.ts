export interface IconDrawing {
  /** The `d` attribute of the icon's path, or one for each of its paths. */
  path: string | readonly string[];
  /** The smallest x and y, the width and the height. */
  viewBox: readonly [number, number, number, number];
  /** The width of the rendered icon divided by its height. It may differ from that of the drawing. */
  ratio: number;
  fill?: string;
  clipRule?: 'evenodd';
  fillRule?: 'evenodd';
}

const STAGES = [
  '00',
  '05',
  '10',
  '15',
  '20',
  '25',
  '30',
  '35',
  '40',
  '45',
  '50',
  '55',
  '60',
] as const;
type CountdownIcon = `timer${(typeof STAGES)[number]}`;

const CENTRE = 6;
const SECTOR_RADIUS = 3.9;
const RIM = 'M6 0a6 6 0 0 1 0 12A6 6 0 0 1 6 0zm0 1a5 5 0 0 0 0 10A5 5 0 0 0 6 1z';
const FULL = 'M6 2.1a3.9 3.9 0 0 1 0 7.8a3.9 3.9 0 0 1 0-7.8z';

/** Clock faces that show how much of a message's time is left, in twelfths. */
export const countdownIcons = Object.fromEntries(
  STAGES.map(stage => [
    `timer${stage}`,
    { path: [RIM, drawSector(Number(stage) / 60)], viewBox: [0, 0, 12, 12], ratio: 1 },
  ]),
) as unknown as Record<CountdownIcon, IconDrawing>;

/** Returns the path of a sector that starts at the top and runs clockwise. */
function drawSector(part: number): string {
  if (part === 0) return '';
  if (part === 1) return FULL;
  const angle = part * 2 * Math.PI;
  const x = CENTRE + SECTOR_RADIUS * Math.sin(angle);
  const y = CENTRE - SECTOR_RADIUS * Math.cos(angle);
  const isLarge = part > 0.5 ? 1 : 0;
  const radius = SECTOR_RADIUS;
  return `M6 6V2.1A${radius} ${radius} 0 ${isLarge} 1 ${x.toFixed(2)} ${y.toFixed(2)}z`;
}
