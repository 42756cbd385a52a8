import { tr } from '../../localization/locale_tools';
import { saveAttachmentToDisk } from '../../messaging/attachments/save';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';

type SavedFile = Parameters<typeof saveAttachmentToDisk>[0];

/** Asks where to, and tells the user when it fails. Whoever changes their mind hears nothing. */
export async function saveFile(file: SavedFile): Promise<void> {
  await settleSaving(saveAttachmentToDisk(file));
}

export async function settleSaving(saving: Promise<void>): Promise<void> {
  try {
    await saving;
  } catch (error) {
    if ((error as Error).name === 'AbortError') return;
    log.warn('a file was not saved:', error);
    ToastUtils.pushToastError('attachmentsSaveError', tr('attachmentsSaveError'));
  }
}
