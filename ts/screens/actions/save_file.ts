import { saveAttachmentToDisk } from '../../messaging/attachments/save';
import type { PropsForMessage } from '../../shared/message_records';
import { ToastUtils } from '../../shared/notices';
import { log } from '../../util/logger';

type SavedFile = Parameters<typeof saveAttachmentToDisk>[0];

/** Asks where to save a file, and shows a notice if saving fails. */
export async function saveFile(file: SavedFile): Promise<void> {
  await settleSaving(saveAttachmentToDisk(file));
}

/** Saves one file of a message. `index` is its position in the message's list of attachments. */
export function saveFileOfMessage(message: PropsForMessage, index: number): void {
  const attachment = message.attachments?.[index];
  if (!attachment) return;
  void saveFile({
    attachment,
    messageTimestamp: message.timestamp || message.serverTimestamp || 0,
    messageSender: message.sender,
    conversationId: message.convoId,
    index,
  });
}

/** Shows a notice if saving fails. Cancelling the file dialog isn't a failure. */
export async function settleSaving(saving: Promise<void>): Promise<void> {
  try {
    await saving;
  } catch (error) {
    if ((error as Error).name === 'AbortError') return;
    log.warn('a file was not saved:', error);
    ToastUtils.pushFailedToSaveFile();
  }
}
