import type { ReactNode } from 'react';
import {
  getThumbnailUrl,
  isImageAttachment,
  isVideoAttachment,
} from '../../../messaging/attachments/attachment';
import { maxThumbnailDetails } from '../../../messaging/attachments/thumbnails';
import type { PropsForAttachment } from '../../../shared/attachment_records';
import { getAlt } from '../../common/get_alt';
import { Image } from './Image';
import styles from './media.module.css';

const SIDE = maxThumbnailDetails.maxSide;
/** Two small tiles and the gap between them are as high as the large one. */
const SMALL_SIDE = SIDE / 2 - 5;
const MOST_SHOWN = 3;

interface ImageGridProps {
  attachments: PropsForAttachment[];
  onClickAttachment: (attachment: PropsForAttachment) => void;
  /** Draws a file that has no picture, or whose picture can't be shown. */
  renderFile: (attachment: PropsForAttachment) => ReactNode;
}

/** Shows the first files of a message, and how many more there are. */
export function ImageGrid({ attachments, onClickAttachment, renderFile }: ImageGridProps) {
  const shown = attachments.slice(0, MOST_SHOWN);
  const hiddenCount = attachments.length - MOST_SHOWN;
  const sides = getSides(shown.length);
  return (
    <div className={getLayout(shown.length)}>
      {shown.map((attachment, index) => (
        <Image
          key={attachment.path || index}
          alt={getAlt(attachment)}
          attachment={attachment}
          url={findPicture(attachment)}
          width={sides[index]}
          height={sides[index]}
          playIconOverlay={isVideoAttachment(attachment)}
          overlayText={index === MOST_SHOWN - 1 && hiddenCount > 0 ? `+${hiddenCount}` : undefined}
          attachmentIndex={index}
          onClick={() => onClickAttachment(attachment)}
          fallback={renderFile(attachment)}
        />
      ))}
    </div>
  );
}

/** Empty tiles that take the same space as the pictures will. */
export function EmptyImageGrid({ count }: { count: number }) {
  const sides = getSides(Math.min(count, MOST_SHOWN));
  return (
    <div className={getLayout(sides.length)}>
      {sides.map((width, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the tiles never change places
        <div key={index} className={styles.tile} style={{ width, aspectRatio: 1 }} />
      ))}
    </div>
  );
}

const getLayout = (count: number) => (count === MOST_SHOWN ? styles.album : styles.row);

/** Returns the sides of the tiles in pixels. */
function getSides(count: number): number[] {
  return Array.from({ length: count }, (_, index) =>
    index > 0 && count === MOST_SHOWN ? SMALL_SIDE : SIDE,
  );
}

/** Returns the URL of the file's thumbnail or of the picture itself. Returns '' if it has neither. */
function findPicture(attachment: PropsForAttachment): string {
  const url = getThumbnailUrl(attachment) ?? '';
  return url === attachment.url && !isImageAttachment(attachment) ? '' : url;
}
