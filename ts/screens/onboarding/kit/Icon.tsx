/*
 * Draws one glyph of the icon font in a span that screen readers skip, so a button with nothing
 * but an icon needs its own `aria-label`, as `EyeToggle` has.
 */
import styles from './kit.module.css';

/** Characters of the icon font. */
const ICONS = {
  at: '\ue052',
  back: '\ue072',
  check: '\ue070',
  checklist: '\ue1d0',
  computer: '\ue121',
  copy: '\ue0a2',
  dialpad: '\ue3b5',
  error: '\ue07b',
  eye: '\ue0be',
  eyeOff: '\ue0bf',
  key: '\ue4a8',
  lock: '\ue10f',
  lockReset: '\ue14c',
  qr: '\ue1df',
};

export type IconName = keyof typeof ICONS;

export function Icon({
  name,
  size = 20,
  color,
}: {
  name: IconName;
  size?: number;
  color?: string;
}) {
  return (
    <span aria-hidden className={styles.icon} style={{ fontSize: size, color }}>
      {ICONS[name]}
    </span>
  );
}
