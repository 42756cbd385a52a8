/** The colours and the letter of people without a picture. They are the same on every device. */

/** The first and the last colour of each gradient. */
const AVATAR_PALETTES = [
  ['#5B8DEF', '#3F6AD8'],
  ['#9B6BF6', '#7C3AED'],
  ['#10B981', '#047857'],
  ['#F59E0B', '#D97706'],
  ['#F16D8B', '#DC2652'],
  ['#22B8CF', '#0E7490'],
  ['#8B9DC3', '#5C6E9E'],
] as const;
type AvatarPalette = (typeof AVATAR_PALETTES)[number];

/** Returns the same number as Java's `String.hashCode`, which the application for phones uses. */
export function javaHashCode(text: string): number {
  let hash = 0;
  for (let i = 0; i < text.length; i++) hash = (Math.imul(31, hash) + text.charCodeAt(i)) | 0;
  return hash;
}

function avatarPalette(key = ''): AvatarPalette {
  // Calculate as Java does, so that phones show the same colour. There, the absolute value of the smallest
  // 32-bit number stays negative. `| 0` has the same effect here.
  const remainder = (Math.abs(javaHashCode(key.toLowerCase())) | 0) % AVATAR_PALETTES.length;
  return AVATAR_PALETTES.at(remainder)!;
}

export function avatarGradient(key?: string): string {
  return `linear-gradient(135deg, ${avatarPalette(key).join(', ')})`;
}

export function avatarInitial(title = ''): string {
  const [first = '?'] = title.trim();
  return first.toUpperCase();
}
