import { useEffect, useRef } from 'react';

interface StreamVideoProps {
  stream: MediaStream | null;
  className: string;
  /** Hides the video without unmounting it, so that the picture is there at once when it is shown again. */
  isHidden: boolean;
}

/** Shows the video of a call. It is muted, because `CallMedia` plays the sound. */
export function StreamVideo({ stream, className, isHidden }: StreamVideoProps) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    if (video.current && video.current.srcObject !== stream) video.current.srcObject = stream;
  }, [stream]);
  return (
    <video
      ref={video}
      className={className}
      style={{ opacity: isHidden ? 0 : 1 }}
      autoPlay
      playsInline
      muted
    />
  );
}
