import { useEffect, useRef } from 'react';

interface StreamVideoProps {
  stream: MediaStream | null;
  className: string;
  /** It stays in place, so that a picture that comes back is seen at once. */
  isHidden: boolean;
}

/** The sound of a call comes from elsewhere. */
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
