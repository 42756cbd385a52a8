/** Uploads files. The returned pointers tell the receiver where a file is and how to decrypt it. */
import { UserUtils } from '../../identity/user';
import { uploadFileToFsWithOnionV4 } from '../../network/file_server/file_server_api';
import type { OpenGroupV2Room } from '../../shared/community_records';
import type { LinkPreviewEntry } from '../../shared/message_records';
import { removeMetadata } from '../../util/file_metadata/remove_metadata';
import { log } from '../../util/logger';
import { processBatch } from '../../util/promise';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { uploadFileToRoomTolvan3 } from '../communities/requests/post';
import type { AttachmentPointer, OutgoingPreview } from '../sending/content/visible_messages';
import type { LoadedAttachment } from './stored_files';

/** Uploads have a time limit, so on a slow connection too many at once would all fail. */
const UPLOADS_AT_ONCE = 3;

type LoadedPreview = Omit<LinkPreviewEntry, 'image'> & { image?: LoadedAttachment };
type Upload = (attachment: LoadedAttachment) => Promise<AttachmentPointer>;

/** Encrypts the files and uploads them to the file server. */
export function uploadAttachmentsToFileServer(
  attachments: LoadedAttachment[] = [],
): Promise<AttachmentPointer[]> {
  return uploadInOrder(attachments, uploadToFileServer);
}

export async function uploadLinkPreviewToFileServer(
  preview: LoadedPreview | undefined,
): Promise<OutgoingPreview | undefined> {
  if (!preview?.image) return preview as OutgoingPreview | undefined;
  return { ...preview, image: await uploadToFileServer(preview.image) };
}

/**
 * Uploads files to a community without encryption, since everybody may read them there. With `isPostedAgain`,
 * files that are already on the server are not uploaded again.
 */
export function uploadAttachmentsV3(
  attachments: LoadedAttachment[] = [],
  room: OpenGroupV2Room,
  isPostedAgain = false,
): Promise<AttachmentPointer[]> {
  return uploadInOrder(attachments, file => uploadToRoom(file, room, isPostedAgain));
}

/**
 * Uploads the picture of a link preview to a community. Returns undefined for a preview without a picture,
 * which is not sent to communities.
 */
export async function uploadLinkPreviewsV3(
  preview: LoadedPreview | undefined,
  room: OpenGroupV2Room,
  isPostedAgain = false,
): Promise<OutgoingPreview | undefined> {
  if (!preview?.image) {
    if (preview) log.warn('a preview without a picture is not sent to a community');
    return undefined;
  }
  const image = await uploadToRoom(preview.image, room, isPostedAgain);
  return { ...preview, image, url: preview.url || image.url };
}

async function uploadInOrder(
  attachments: LoadedAttachment[],
  upload: Upload,
): Promise<AttachmentPointer[]> {
  const pointers: AttachmentPointer[] = [];
  await processBatch([...attachments.entries()], UPLOADS_AT_ONCE, async ([index, attachment]) => {
    pointers[index] = await upload(attachment);
  });
  return pointers;
}

async function uploadToFileServer(chosen: LoadedAttachment): Promise<AttachmentPointer> {
  const attachment = prepare(chosen);
  const { encryptedData, encryptionKey } = await MultiEncryptWrapperActions.attachmentEncrypt({
    allowLarge: false,
    seed: await UserUtils.getUserEd25519Seed(),
    data: attachment.data,
    domain: 'attachment',
  });
  const result = await uploadFileToFsWithOnionV4(encryptedData);
  if (!result) {
    log.warn('upload to file server v2 failed');
    throw new Error(`upload to file server v2 of ${attachment.fileName} failed`);
  }
  return {
    ...describe(attachment),
    width: attachment.width,
    height: attachment.height,
    key: encryptionKey,
    url: result.fileUrl,
  };
}

async function uploadToRoom(
  chosen: LoadedAttachment,
  room: OpenGroupV2Room,
  isPostedAgain: boolean,
): Promise<AttachmentPointer> {
  const attachment = prepare(chosen);
  const { width, height, url: knownUrl } = attachment;
  const url =
    (isPostedAgain && knownUrl) || (await uploadFileToRoomTolvan3(attachment.data, room))?.fileUrl;
  if (!url) throw new Error(`upload to fileopengroup of ${attachment.fileName} failed`);
  return {
    ...describe(attachment),
    ...(width && Number.isFinite(width) && { width }),
    ...(height && Number.isFinite(height) && { height }),
    url,
  };
}

/** Returns the fields that describe the file itself, for the message that contains its URL. */
function describe({ contentType, size, fileName, flags, caption }: LoadedAttachment) {
  return { contentType: contentType || undefined, size, fileName, flags, caption };
}

/** Removes metadata from photos, such as the place where they were taken. */
function prepare(attachment: LoadedAttachment): LoadedAttachment {
  // If a stored file can't be decrypted, its data is empty.
  if (attachment.size && attachment.data.length === 0) {
    throw new Error('a stored attachment cannot be decrypted');
  }
  const data = removeMetadata(attachment.data);
  return { ...attachment, data, size: data.length };
}
