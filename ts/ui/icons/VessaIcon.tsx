import { type CSSProperties, memo } from 'react';
import type { IconDrawing } from './countdown_icons';
import { icons, type VessaIconType } from './icon_table';
import styles from './icons.module.css';
import { type IconSize, IconSizeToPx } from './sizes';

export interface VessaIconProps {
  iconType: VessaIconType;
  /** A name or a number of pixels. The default is "medium". */
  iconSize?: IconSize | number;
  iconColor?: string;
  backgroundColor?: string;
  borderRadius?: string;
  iconPadding?: string;
  /** If true, `iconSize` is the width, otherwise the height. */
  sizeIsWidth?: boolean;
  style?: CSSProperties;
  dataTestId?: string;
}

/**
 * An icon from `icon_table.ts`. Its size and colours are attributes, not styles, so that its markup can be
 * used as an image file.
 */
export const VessaIcon = memo(function VessaIcon({
  iconType,
  iconSize = 'medium',
  iconColor = 'var(--text-secondary-color)',
  backgroundColor = 'var(--button-icon-background-color)',
  borderRadius,
  iconPadding,
  sizeIsWidth = false,
  style,
  dataTestId,
}: VessaIconProps) {
  const { path, viewBox, ratio, fill, clipRule, fillRule }: IconDrawing = icons[iconType];
  const size =
    typeof iconSize === 'number' ? iconSize : (IconSizeToPx[iconSize] ?? IconSizeToPx.medium);
  return (
    <svg
      className={styles.drawing}
      width={sizeIsWidth ? size : size * ratio}
      height={sizeIsWidth ? size / ratio : size}
      viewBox={viewBox.join(' ')}
      fill={fill}
      clipRule={clipRule ?? 'nonzero'}
      fillRule={fillRule ?? 'nonzero'}
      style={{ backgroundColor, borderRadius, padding: iconPadding, ...style }}
      aria-hidden
      data-testid={dataTestId}
    >
      {[path].flat().map(data => (
        <path key={data} d={data} fill={iconColor} />
      ))}
    </svg>
  );
});
