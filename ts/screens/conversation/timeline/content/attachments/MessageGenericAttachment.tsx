/*
 * Draws a file as a frame with a sign, its shortened name and its size. While the file is pending
 * a spinner replaces the sign, and after an error a notice replaces the size. `MessageAttachment`
 * uses it for a single file and, with `isTile`, inside the grid.
 */
import { tr } from '../../../../../localization/locale_tools';
import type { PropsForAttachment } from '../../../../../shared/attachment_records';
import { LUCIDE_ICONS_UNICODE } from '../../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../../ui/icons/LucideIcon';
import { Spinner } from '../../../../../ui/loading/Spinner';
import { getShortenedFilename } from '../Quote';
import styles from './attachments.module.css';

interface MessageGenericAttachmentProps {
  attachment: PropsForAttachment;
  isMine: boolean;
  /** Draws the file as a tile among pictures. */
  isTile?: boolean;
  /**
   * Left out if the file can't be opened or saved, for example because it has no path yet.
   */
  onClick?: () => void;
}

/** A file without a preview: shows its name and size. */
export function MessageGenericAttachment({
  attachment: { fileName, fileSize, pending, error },
  isMine,
  isTile = false,
  onClick,
}: MessageGenericAttachmentProps) {
  // Without an action the frame is a `div`, so the keyboard doesn't stop at it and it isn't
  // announced as a button. The `type` attribute is then undefined and is omitted.
  const Frame = onClick ? 'button' : 'div';
  return (
    <Frame
      type={onClick && 'button'}
      className={isTile ? styles.tile : isMine ? styles.ourFile : styles.theirFile}
      data-attachmentindex={isTile ? undefined : 0}
      onClick={onClick}
    >
      {pending ? (
        <Spinner size="small" />
      ) : (
        <LucideIcon unicode={LUCIDE_ICONS_UNICODE.FILE} iconSize="medium" />
      )}
      <span className={styles.fileTexts}>
        <span className={styles.fileName}>
          <bdi>{getShortenedFilename(fileName ?? '')}</bdi>
        </span>
        <span className={styles.fileSize}>
          {error ? tr('attachmentsExpired') : <bdi dir="ltr">{fileSize}</bdi>}
        </span>
      </span>
    </Frame>
  );
}
