import { type ReactNode, useRef } from 'react';
import { ATTACHMENT_DEFAULT_MAX_SIDE } from '../../../messaging/attachments/attachment';
import type { PropsForAttachment } from '../../../shared/attachment_records';
import { PlayButtonCenteredAbsolute } from '../../../ui/buttons/PlayButtonCenteredAbsolute';
import { Spinner } from '../../../ui/loading/Spinner';
import { usePicture } from '../../common/hooks/use_picture';
import { Picture } from '../../common/Picture';
import styles from './media.module.css';
import { useHasBeenNear } from './use_has_been_near';

/**
 * Pictures with more pixels are not shown in the list of messages. The viewer allows larger ones, because it
 * opens only on a click.
 */
const MAX_PIXELS = ATTACHMENT_DEFAULT_MAX_SIDE ** 2;

interface ImageProps {
  alt: string;
  attachment: Pick<PropsForAttachment, 'contentType' | 'pending' | 'error'>;
  /** The URL of the stored picture. Empty as long as no picture is stored. */
  url: string;
  /** In pixels. The picture is smaller if there is not enough room. */
  width: number;
  height: number;
  onClick?: () => void;
  playIconOverlay?: boolean;
  /** Shown over the darkened picture. */
  overlayText?: string;
  /** The index in the message's list of attachments. */
  attachmentIndex?: number;
  /** Shown in place of a picture that is broken or too large. */
  fallback: ReactNode;
}

/**
 * A picture, or the first frame of a video. Takes its space at once, but loads the file only when it is close
 * to the view.
 */
export function Image({
  alt,
  attachment: { contentType, pending, error },
  url,
  width,
  height,
  onClick,
  playIconOverlay = false,
  overlayText,
  attachmentIndex,
  fallback,
}: ImageProps) {
  const tile = useRef<HTMLDivElement>(null);
  const isNear = useHasBeenNear(tile);
  const picture = usePicture(isNear ? url : '', contentType ?? '');
  const isLost = !pending && (picture.isBroken || error || !url);
  const Frame = onClick ? 'button' : 'div';
  return (
    <div
      ref={tile}
      className={styles.tile}
      style={{ width, aspectRatio: `${width} / ${height}` }}
      data-attachmentindex={attachmentIndex}
    >
      {isLost && !overlayText && fallback}
      {isLost && overlayText && (
        <button type="button" className={styles.picture} aria-label={alt} onClick={onClick} />
      )}
      {!isLost && !picture.url && <Spinner size="normal" />}
      {picture.url && (
        <Frame
          type={onClick && 'button'}
          className={styles.picture}
          draggable={false}
          onClick={onClick}
        >
          <Picture src={picture.url} alt={alt} maxPixels={MAX_PIXELS} onError={picture.onError} />
        </Frame>
      )}
      {picture.url && playIconOverlay && !overlayText && (
        <div className={styles.mark}>
          <PlayButtonCenteredAbsolute iconSize="huge" />
        </div>
      )}
      {overlayText && <div className={`${styles.mark} ${styles.overlayText}`}>{overlayText}</div>}
    </div>
  );
}
