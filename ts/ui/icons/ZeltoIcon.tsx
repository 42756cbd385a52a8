import type { CSSProperties } from 'react';
import { MD, type ProductIconName } from './product_icons';

export interface ZeltoIconProps {
  icon: ProductIconName;
  size?: number;
  color?: string;
  style?: CSSProperties;
  /** The name for screen readers. An icon without a name is hidden from them. */
  title?: string;
}

export function ZeltoIcon({
  icon,
  size = 24,
  color = 'currentColor',
  style,
  title,
}: ZeltoIconProps) {
  const voice = title ? { role: 'img' } : { 'aria-hidden': true };
  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: without a title it is hidden
    <svg
      {...voice}
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill={color}
      style={{ display: 'block', flexShrink: 0, ...style }}
    >
      {title && <title>{title}</title>}
      <path d={MD[icon]} />
    </svg>
  );
}
