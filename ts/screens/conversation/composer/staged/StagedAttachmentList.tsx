/*
 * Shows the staged files as a row of tiles, with images and videos as pictures and other files as
 * an icon with a name. Files that are being sent stay visible but lose their remove button, and
 * they count neither for the button that clears all nor for the tile that adds more. Removing goes
 * through the store helpers, and clicking a picture opens it in the light box by way of the store.
 */
import type { MouseEvent } from 'react';
import { tr } from '../../../../localization/locale_tools';
import { GoogleChrome } from '../../../../messaging/attachments/content_types';
import { getExtensionForDisplay } from '../../../../messaging/attachments/file_names';
import { updateOutgoingLightBoxOptions } from '../../../../store/dialogs/slice';
import { dispatch } from '../../../../store/page_store';
import { removeStagedAttachments } from '../../../../store/staged_attachments/remove';
import type { StagedAttachment } from '../../../../store/staged_attachments/slice';
import { focusVisibleOverPicture } from '../../../../ui/buttons/focus_visible';
import { PlayButtonCenteredAbsolute } from '../../../../ui/buttons/PlayButtonCenteredAbsolute';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { VessaLucideIconButton } from '../../../../ui/icons/VessaLucideIconButton';
import { AriaLabels } from '../../../../ui/text/aria_labels';
import { removeWaitingFiles } from './stage_files';
import styles from './staged.module.css';

interface StagedAttachmentListProps {
  conversationKey: string;
  attachments: StagedAttachment[];
  onAddAttachment: () => void;
}

/** The files of the next message, and those of messages that are being sent. */
export function StagedAttachmentList({
  conversationKey,
  attachments,
  onAddAttachment,
}: StagedAttachmentListProps) {
  // Decides which controls appear. With three files of which one is being sent, two are waiting
  // and the clear button shows; with two files of which one is being sent, it doesn't.
  const waiting = attachments.filter(one => !one.isBeingSent);
  return (
    <div className={styles.rail}>
      {waiting.length > 1 && (
        <div className={styles.header}>
          <VessaLucideIconButton
            unicode={LUCIDE_ICONS_UNICODE.X}
            iconSize="huge"
            iconColor="var(--text-primary-color)"
            ariaLabel={tr('clearAll')}
            tabIndex={0}
            onClick={() => removeWaitingFiles(conversationKey)}
          />
        </div>
      )}
      <div className={styles.tiles}>
        {attachments.map(attachment => (
          <div
            key={attachment.stagedAttachmentId}
            className={styles.tile}
            data-is-being-sent={Boolean(attachment.isBeingSent)}
          >
            {isVisual(attachment) ? (
              <VisualTile attachment={attachment} />
            ) : (
              <StagedGenericAttachment {...attachment} />
            )}
            {!attachment.isBeingSent && (
              <StagedAttachmentsCloseButton
                onClick={() =>
                  removeStagedAttachments(conversationKey, [attachment.stagedAttachmentId])
                }
              />
            )}
          </div>
        ))}
        {waiting.length > 0 && waiting.every(isVisual) && (
          <button
            type="button"
            className={`${styles.tile} ${styles.addTile}`}
            aria-label={tr('attachmentsAdd')}
            // The second half of a double click would open the file dialog again.
            onClick={({ detail }) => detail < 2 && onAddAttachment()}
          >
            <LucideIcon unicode={LUCIDE_ICONS_UNICODE.PLUS} iconSize="huge2" />
          </button>
        )}
      </div>
    </div>
  );
}

const isVideo = ({ contentType }: StagedAttachment) =>
  GoogleChrome.isVideoTypeSupported(contentType);
/**
 * Used for each tile, and for all waiting files together: a single waiting document hides the tile
 * that adds more files.
 */
const isVisual = (attachment: StagedAttachment) =>
  GoogleChrome.isImageTypeSupported(attachment.contentType) || isVideo(attachment);

/**
 * The whole picture is a button that opens the light box. The remove button is its sibling in the
 * tile, not its child, so removing a file doesn't also open it. Without a URL the image is left
 * out, but the tile can still be clicked.
 */
function VisualTile({ attachment }: { attachment: StagedAttachment }) {
  return (
    <button
      type="button"
      className={`${styles.visual} ${focusVisibleOverPicture}`}
      onClick={() => showStagedFile(attachment)}
    >
      {attachment.url && <img src={attachment.url} alt={AriaLabels.stagedAttachment} />}
      {isVideo(attachment) && <PlayButtonCenteredAbsolute iconSize="large" />}
    </button>
  );
}

function StagedGenericAttachment({ contentType, fileName }: StagedAttachment) {
  // If there is no extension, the label is omitted. Longer ones are cut to four characters, so
  // "torrent" would read "torr".
  const extension = getExtensionForDisplay({ contentType, fileName });
  return (
    <div className={styles.generic}>
      <LucideIcon unicode={LUCIDE_ICONS_UNICODE.FILE} iconSize="large" />
      {extension && <div className={styles.extension}>{extension.slice(0, 4)}</div>}
      <div className={styles.fileName}>{fileName}</div>
    </div>
  );
}

/**
 * Takes its place from the inline style, over the corner of the tile. The logical inset puts it on
 * the right in left-to-right languages and on the left in right-to-left ones.
 */
function StagedAttachmentsCloseButton({ onClick }: { onClick: (event?: MouseEvent) => void }) {
  return (
    <VessaLucideIconButton
      unicode={LUCIDE_ICONS_UNICODE.X}
      iconSize="medium"
      iconColor="var(--black-color)"
      backgroundColor="var(--white-color)"
      ariaLabel={tr('remove')}
      style={{
        position: 'absolute',
        top: 'var(--margins-xs)',
        insetInlineEnd: 'var(--margins-xs)',
      }}
      onClick={onClick}
    />
  );
}

/** Shows a file in full size before it is sent. */
function showStagedFile({ file, ...staged }: StagedAttachment): void {
  // The parameter list splits off the file, so the attachment in the dispatched options has no
  // File object in it. The light box gets a new object URL made from that file instead of the
  // tile's own picture URL, which may be absent.
  dispatch(
    updateOutgoingLightBoxOptions({
      attachment: { ...staged, width: 0, height: 0, pending: false },
      url: URL.createObjectURL(file),
      // Null takes the place of the options set above, so nothing of this file stays in them after
      // closing.
      onClose: () => dispatch(updateOutgoingLightBoxOptions(null)),
    }),
  );
}
