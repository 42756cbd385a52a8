/*
 * Shows one file as a row that is a single button, and passes the file to `saveFile` on a click.
 * The file and its sender, time and index come from the media item, but the conversation is the
 * one selected in the store.
 */
import { formatDateWithLocale } from '../../../../localization/formats/generics';
import type { LightboxMediaItem } from '../../../../shared/dialogs';
import { useSelectedConversationKey } from '../../../../store/conversations/selected';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { formatFileSize } from '../../../../util/file_size';
import { saveFile } from '../../../actions/save_file';
import styles from './gallery.module.css';

/** A file with its name, size and date. A click saves it. */
export function DocumentListItem({ mediaItem }: { mediaItem: LightboxMediaItem }) {
  const conversationId = useSelectedConversationKey();
  // An item without an index counts as the first file of its message.
  const { attachment, index = 0, messageSender, messageTimestamp } = mediaItem;
  // Does nothing while no conversation is selected. `void` marks that the result of saving is not
  // awaited here.
  const save = () =>
    conversationId &&
    void saveFile({ attachment, messageSender, messageTimestamp, conversationId, index });
  return (
    <button type="button" className={styles.file} onClick={save}>
      <LucideIcon unicode={LUCIDE_ICONS_UNICODE.FILE} iconSize="huge" />
      <span className={styles.texts}>
        <span dir="auto" className={styles.name}>
          {attachment.fileName}
        </span>
        <span className={styles.size}>
          <bdi dir="ltr">{Number.isFinite(attachment.size) && formatFileSize(attachment.size)}</bdi>
        </span>
      </span>
      <span className={styles.date}>
        {formatDateWithLocale({ date: new Date(messageTimestamp), formatStr: 'd LLL, yyyy' })}
      </span>
    </button>
  );
}
