/** Files of messages as they lie on the disk. */
import { attachmentFolder } from '../../data/attachment_folder';
import type { AttachmentType } from '../../shared/attachment_records';
import type { MessagePreview } from '../../shared/message_records';
import { decryptAttachmentBufferRenderer } from './local_attachments_encrypter';

export type LoadedAttachment = AttachmentType & { data: Uint8Array };

export async function loadAttachmentData(attachment: AttachmentType): Promise<LoadedAttachment> {
  const { data, path } = attachment;
  if (data instanceof Uint8Array) return { ...attachment, data };
  if (typeof path !== 'string') throw new TypeError("'attachment.path' is required");
  const file = await attachmentFolder.readFile(path);
  return { ...attachment, data: await decryptAttachmentBufferRenderer(file) };
}

/** The first alone: no message takes more than one along. */
export async function loadPreviewData(
  previews: MessagePreview[] | undefined,
): Promise<Array<Omit<MessagePreview, 'image'> & { image?: LoadedAttachment }>> {
  const [first] = previews ?? [];
  if (!first) return [];
  const { image, ...preview } = first;
  return [image ? { ...preview, image: await loadAttachmentData(image) } : preview];
}
