import type { CSSProperties } from 'react';
import { isRtlBody } from '../../localization/rtl_support';
import { isIconToMirrorRtl, type LucideUnicode } from './font_icons';
import styles from './icons.module.css';
import { type IconSize, IconSizeToPxStr } from './sizes';

export interface LucideIconProps {
  unicode: LucideUnicode;
  iconSize: IconSize;
  /** By default, the colour of the surrounding text. */
  iconColor?: string;
  style?: CSSProperties;
  ariaLabel?: string;
  dataTestId?: string;
  /** If false, the icon is not mirrored in right-to-left languages. */
  respectRtl?: boolean;
}

/** An icon from the icon font. `font_icons.ts` lists all icons. */
export function LucideIcon({
  unicode,
  iconSize,
  iconColor,
  style,
  ariaLabel,
  dataTestId,
  respectRtl = true,
}: LucideIconProps) {
  const isMirrored = isRtlBody() && respectRtl && isIconToMirrorRtl(unicode);
  const voice = ariaLabel ? { role: 'img', 'aria-label': ariaLabel } : { 'aria-hidden': true };
  // A variable instead of `color`, so that the styles of a menu can still change the colour.
  const look = { fontSize: IconSizeToPxStr[iconSize], '--icon-color': iconColor };
  return (
    <div
      {...voice}
      className={isMirrored ? `${styles.glyph} ${styles.mirrored}` : styles.glyph}
      style={{ ...look, ...style, lineHeight: 1 }}
      data-testid={dataTestId}
    >
      {unicode}
    </div>
  );
}
