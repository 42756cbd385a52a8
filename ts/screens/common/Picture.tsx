import { type ComponentProps, useState } from 'react';

interface PictureProps extends ComponentProps<'img'> {
  src: string;
  maxPixels: number;
  /** for one that is too large as well */
  onError: () => void;
  /** for one that can be seen now */
  onShown?: () => void;
}

/**
 * A small file can hold a picture that fills the memory and stops the window. Only what is painted is
 * unpacked, and its size is known before that.
 */
export function Picture({ src, maxPixels, onError, onShown, style, ...others }: PictureProps) {
  const [harmlessSrc, setHarmlessSrc] = useState<string>();
  return (
    // biome-ignore lint/a11y/useAltText: among the others
    <img
      {...others}
      src={src}
      draggable={false}
      style={{ ...style, visibility: src === harmlessSrc ? 'visible' : 'hidden' }}
      onError={onError}
      onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => {
        if (naturalWidth * naturalHeight > maxPixels) {
          onError();
          return;
        }
        setHarmlessSrc(src);
        onShown?.();
      }}
    />
  );
}
