/** Stores files that were received or chosen by the user. */
import { PellamService } from '../../../protos';
import type { AttachmentType } from '../../shared/attachment_records';
import { MAX_ATTACHMENT_FILESIZE_BYTES } from '../../util/constants';
import { log } from '../../util/logger';
import type { PictureFile, ProcessedImageDetails } from '../../webworker/image_jobs';
import { ImageProcessor } from '../../webworker/image_worker';
import { MIME } from './content_types';
import { replaceUnicodeV2 } from './file_names';
import { writeNewAttachmentData } from './stored_files';
import { captureDimensionsAndScreenshot } from './thumbnails';

const { VOICE_MESSAGE } = PellamService.AttachmentPointer.Flags;

/** The longest side, in pixels, of a picture that we send. */
const MAX_SENT_SIDE = 2000;
/**
 * The largest picture, in bytes, that is scaled down. No camera creates larger files, and reading one would
 * fill the memory.
 */
const LARGEST_PICTURE = 200_000_000;

type StoredAttachment = Omit<AttachmentType, 'data'> & { path: string; size: number };

/** A file that the user has added in the composer. */
interface ChosenFile {
  file: File;
  contentType: string;
  fileName: string;
  caption?: string;
  isVoiceMessage: boolean;
}

/** Stores the file, and a thumbnail if it is a picture or a video. */
export async function processNewAttachment<Attachment extends AttachmentType>(
  attachment: Attachment & { data: Uint8Array },
): Promise<Omit<Attachment, 'data'> & StoredAttachment> {
  const { data, ...record } = attachment;
  const [path, visualDetails] = await Promise.all([
    writeNewAttachmentData(data),
    captureDimensionsAndScreenshot(attachment),
  ]);
  return {
    ...record,
    path,
    ...visualDetails,
    fileName: replaceUnicodeV2(record.fileName ?? ''),
    size: data.length,
  };
}

/** Scales a picture down for sending. Returns null if it can't be made small enough or is not a picture. */
export async function autoScaleFile(
  file: Blob,
  { maxSidePx = MAX_SENT_SIDE, maxSizeBytes = MAX_ATTACHMENT_FILESIZE_BYTES } = {},
): Promise<ProcessedImageDetails | null> {
  if ((file.type && !MIME.isImage(file.type)) || file.size > LARGEST_PICTURE) return null;
  try {
    const bytes = new Uint8Array(await file.arrayBuffer());
    return await ImageProcessor.processForFileServerUpload(bytes, maxSidePx, maxSizeBytes);
  } catch (error) {
    log.warn('autoScaleFile failed with', (error as Error).message);
    return null;
  }
}

/** Scales a chosen file down and stores it. Called when its message is sent. */
export async function getFileAndStoreLocally(chosen: ChosenFile): Promise<StoredAttachment> {
  const { file, contentType, caption, isVoiceMessage } = chosen;
  const scaled = await autoScaleFile(file);
  if ((scaled?.size ?? file.size) > MAX_ATTACHMENT_FILESIZE_BYTES) {
    throw new Error(
      'Attachment is too big, it should not have been possible to staged it in the first place.',
    );
  }
  const data = scaled?.outputBuffer ?? new Uint8Array(await file.arrayBuffer());
  const stored = await processNewAttachment({ data, contentType, fileName: chosen.fileName });
  return { ...stored, caption, flags: isVoiceMessage ? VOICE_MESSAGE : undefined };
}

/** Stores the picture of a link preview. It is small and needs no thumbnail. */
export async function getFileAndStoreLocallyImageBlob(
  picture: PictureFile,
): Promise<StoredAttachment> {
  const { outputBuffer, contentType, width, height, size } = picture;
  return { path: await writeNewAttachmentData(outputBuffer), contentType, width, height, size };
}
