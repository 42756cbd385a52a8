/** Downloads and decrypts attachments. */
import { downloadFileFromFileServer } from '../../network/file_server/file_server_api';
import { FileFromFileServerDetails } from '../../network/file_server/file_url';
import type { AttachmentType } from '../../shared/attachment_records';
import { log } from '../../util/logger';
import { fromBase64ToArray } from '../../util/string';
import { TimedOutError, WorkerDiedError } from '../../webworker/worker_interface';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { tolvanV3FetchFileByFileID } from '../communities/room_files';
import { OpenGroupData } from '../communities/rooms';
import { getUnpaddedAttachment } from './attachment_padding';
import { decryptAttachment } from './attachments_encrypter';
import { attachmentIdAsStrFromUrl } from './file_ids';

/**
 * A record may lack its URL. The download job then passes an empty string, so having a URL here
 * doesn't mean that it is valid.
 */
type Pointer = AttachmentType & { url: string };
/**
 * Leaves out `key` and `digest`, so that the record stored in the message no longer holds them
 * once the file is decrypted.
 */
type DownloadedAttachment = Omit<AttachmentType, 'key' | 'digest'> & {
  data: Uint8Array<ArrayBuffer>;
};

/** Thrown if the file or its pointer is invalid. Not thrown for network errors. */
export class UnusableFileError extends Error {}
UnusableFileError.prototype.name = 'UnusableFileError';

/** Downloads a file from the file server, and decrypts it unless `isRaw` is set. */
export async function downloadAttachmentFs(attachment: Pointer): Promise<DownloadedAttachment> {
  // A URL that can't be parsed stays wrong on later attempts, so it counts as an invalid file. The
  // request below stays outside `blameFile`, so that network errors keep their own type and the
  // job can tell them apart.
  const details = await blameFile(() => new FileFromFileServerDetails(attachment.url));
  const downloaded = assertNotEmpty(await downloadFileFromFileServer(details), attachment);
  if (attachment.isRaw) return withData(attachment, downloaded);
  return withData(attachment, await blameFile(() => open(attachment, downloaded, details)));
}

/** Downloads a file from a community, where files are not encrypted. */
export async function downloadAttachmentTolvanV3(
  attachment: Pointer,
  { serverUrl, roomId }: { serverUrl: string; roomId: string },
): Promise<DownloadedAttachment> {
  const room = OpenGroupData.getV2OpenGroupRoomByRoomId({ serverUrl, roomId });
  // This is a plain error, so the job doesn't count it as an invalid file.
  if (!room) throw new Error(`Didn't find such a room ${serverUrl}: ${roomId}`);
  const fileId = await blameFile(() => attachmentIdAsStrFromUrl(attachment.url));
  const downloaded = assertNotEmpty(await tolvanV3FetchFileByFileID(room, fileId), attachment);
  // Without a stated size, the whole download counts as content, and the length check in
  // `cutPadding` passes.
  const size = attachment.size ?? downloaded.length;
  return withData(attachment, await blameFile(() => cutPadding(downloaded, size)));
}

async function open(
  { key, digest, size }: Pointer,
  downloaded: Uint8Array<ArrayBuffer>,
  { deterministicEncryption }: FileFromFileServerDetails,
): Promise<Uint8Array> {
  if (!key) throw new Error('Attachment is not raw but we do not have a key to decode it');
  // Rejects a missing size as well as 0, because the padding can't be cut off without it.
  if (!size) throw new Error('Attachment expected size is 0');
  // The file's URL decides how the content is decrypted. The digest is used only in the second
  // way.
  const content = deterministicEncryption
    ? await decryptDeterministic(downloaded, fromBase64ToArray(key))
    : await decryptAttachment(
        downloaded,
        fromBase64ToArray(key),
        digest ? fromBase64ToArray(digest) : null,
      );
  return cutPadding(content, size);
}

async function decryptDeterministic(encryptedData: Uint8Array, decryptionKey: Uint8Array) {
  const { decryptedData } = await MultiEncryptWrapperActions.attachmentDecrypt({
    encryptedData,
    decryptionKey,
  });
  return decryptedData;
}

/**
 * Runs a step whose failure means that the file or its pointer is invalid. `work` may be
 * synchronous or not. It is awaited inside the `try`, because a rejected promise would otherwise
 * pass the `catch`.
 */
async function blameFile<Result>(work: () => Result | Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    // A worker that died or took too long says nothing about the file, so these errors must not
    // use up its few attempts.
    if (error instanceof WorkerDiedError || error instanceof TimedOutError) throw error;
    throw new UnusableFileError((error as Error).message, { cause: error });
  }
}

function assertNotEmpty<Content extends Uint8Array>(content: Content | null, { url }: Pointer) {
  if (content?.length) return content;
  log.error('Failed to download attachment. Length is 0');
  // Leave out the URL's fragment, which may contain the key that decrypts the file.
  throw new Error(`Failed to download attachment. Length is 0 for ${url.split('#')[0]}`);
}

/** Removes the sender's padding. `size` is the size of the content. */
function cutPadding(content: Uint8Array, size: number): Uint8Array {
  // If the size is 100, content of 80 bytes is rejected as incomplete, and content of 160 bytes is
  // cut to 100.
  if (content.length < size) {
    throw new Error(
      `downloadAttachment: Size ${size}, did not match downloaded attachment size ${content.length}`,
    );
  }
  return getUnpaddedAttachment(content, size) ?? content;
}

function withData(attachment: Pointer, data: Uint8Array): DownloadedAttachment {
  const { key, digest, ...rest } = attachment;
  return { ...rest, data: data as Uint8Array<ArrayBuffer> };
}
