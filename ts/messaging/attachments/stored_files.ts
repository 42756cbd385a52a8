/** Reads and writes the encrypted files of messages. */
import { attachmentFolder } from '../../data/attachment_folder';
import { makeRelativeAttachmentPath } from '../../shared/attachment_paths';
import type { AttachmentType } from '../../shared/attachment_records';
import type { LinkPreviewEntry } from '../../shared/message_records';
import { toHex } from '../../util/string';
import {
  decryptAttachmentBufferRenderer,
  encryptAttachmentBufferRenderer,
} from './local_attachments_encrypter';

const NAME_BYTES = 32;

export type LoadedAttachment = AttachmentType & { data: Uint8Array };

/** Stores content in a new file with a random name. Returns the path for the message's record. */
export async function writeNewAttachmentData(content: Uint8Array): Promise<string> {
  const name = toHex(crypto.getRandomValues(new Uint8Array(NAME_BYTES)));
  const path = makeRelativeAttachmentPath(name);
  const { encryptedBufferWithHeader } = await encryptAttachmentBufferRenderer(content);
  await attachmentFolder.writeFile(path, encryptedBufferWithHeader);
  return path;
}

/** Reads and decrypts a file. Returns an empty array if it can't be decrypted. */
export async function readAttachmentData(relativePath: string): Promise<Uint8Array> {
  return decryptAttachmentBufferRenderer(await attachmentFolder.readFile(relativePath));
}

export async function loadAttachmentData(attachment: AttachmentType): Promise<LoadedAttachment> {
  const { data, path } = attachment;
  if (data instanceof Uint8Array) return { ...attachment, data };
  if (typeof path !== 'string') throw new TypeError("'attachment.path' is required");
  return { ...attachment, data: await readAttachmentData(path) };
}

/** Loads only the first preview, since a message contains at most one. */
export async function loadPreviewData(
  previews: LinkPreviewEntry[] | undefined,
): Promise<Array<Omit<LinkPreviewEntry, 'image'> & { image?: LoadedAttachment }>> {
  const [first] = previews ?? [];
  if (!first) return [];
  const { image, ...preview } = first;
  return [image ? { ...preview, image: await loadAttachmentData(image) } : preview];
}
