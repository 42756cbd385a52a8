/** Saves files to a folder that the user chooses. */
import type { AttachmentType } from '../../shared/attachment_records';
import { getMainProcess } from '../../shared/main_process';
import { sendDataExtractionNotification } from '../sending/automatic/send_data_extraction_notification';
import { getSuggestedFilename } from './file_names';
import { readAttachmentData } from './stored_files';
import { urlToBlob } from './thumbnails';

type SavedAttachment = Pick<AttachmentType, 'path' | 'url' | 'size' | 'fileName' | 'contentType'>;

/** Saves a file and then notifies its sender. Rejects without a notice if the user cancels. */
export async function saveAttachmentToDisk({
  attachment,
  messageTimestamp,
  messageSender,
  conversationId,
  index,
}: {
  attachment: SavedAttachment;
  messageTimestamp: number;
  messageSender: string;
  conversationId: string;
  /** The index of the attachment in its message. */
  index: number;
}): Promise<void> {
  const filename = getSuggestedFilename({ attachment, timestamp: messageTimestamp, index });
  await saveFile(filename, await readContent(attachment));
  await sendDataExtractionNotification(conversationId, messageSender, messageTimestamp);
}

/** Saves the content of an object URL or a `data:` URL. Rejects if the user cancels. */
export async function saveURLAsFile({
  filename,
  url,
}: {
  filename: string;
  url: string;
}): Promise<void> {
  await saveFile(filename, await readUrl(url));
}

async function readContent({ path, size, url = '' }: SavedAttachment): Promise<Uint8Array> {
  if (!path) return readUrl(url);
  const content = await readAttachmentData(path);
  if (size && content.length === 0) throw new Error('the file cannot be decrypted');
  return content;
}

async function readUrl(url: string): Promise<Uint8Array> {
  // Reading any other URL, such as an empty one, would return the application's own page.
  if (!/^(?:blob|data):/.test(url)) throw new Error('there is no file to save');
  const blob = await urlToBlob(url);
  return new Uint8Array(await blob.arrayBuffer());
}

async function saveFile(filename: string, content: Uint8Array): Promise<void> {
  const isSaved = await getMainProcess().call('save-file', filename, content);
  if (!isSaved) throw new DOMException('The file was not saved', 'AbortError');
}
