import { type ComponentProps, useState } from 'react';

interface PictureProps extends ComponentProps<'img'> {
  src: string;
  maxPixels: number;
  /** Called if the picture can't be shown, or if it is too large. */
  onError: () => void;
  /** Called when the picture becomes visible. */
  onShown?: () => void;
}

/**
 * Shows an image only if it has at most `maxPixels`: a small file can contain a huge picture, which would
 * fill the memory. The browser doesn't decode hidden images, so the image stays hidden until its size is
 * known.
 */
export function Picture({ src, maxPixels, onError, onShown, style, ...others }: PictureProps) {
  const [harmlessSrc, setHarmlessSrc] = useState<string>();
  return (
    // biome-ignore lint/a11y/useAltText: it is one of the other props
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
