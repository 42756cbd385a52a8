import type { CSSProperties } from 'react';

interface FileIconProps {
  src: string;
  /** Any CSS length. */
  iconSize: string;
  style?: CSSProperties;
  dataTestId?: string;
}

/** Shows an image file as an icon. */
export function FileIcon({ src, iconSize, style, dataTestId }: FileIconProps) {
  const size = { width: iconSize, height: iconSize };
  return <img src={src} alt="" style={{ ...size, ...style }} data-testid={dataTestId} />;
}
