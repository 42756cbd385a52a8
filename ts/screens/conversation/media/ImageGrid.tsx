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
  const isSmall = (index: number) => index > 0 && shown.length === MOST_SHOWN;
  return (
    <div className={shown.length === MOST_SHOWN ? styles.album : styles.row}>
      {shown.map((attachment, index) => (
        <Image
          key={attachment.path || index}
          alt={getAlt(attachment)}
          attachment={attachment}
          url={findPicture(attachment)}
          width={isSmall(index) ? SMALL_SIDE : SIDE}
          height={isSmall(index) ? SMALL_SIDE : SIDE}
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

/** Returns the URL of the file's thumbnail or of the picture itself. Returns '' if it has neither. */
function findPicture(attachment: PropsForAttachment): string {
  const url = getThumbnailUrl(attachment) ?? '';
  return url === attachment.url && !isImageAttachment(attachment) ? '' : url;
}
