/** Creates thumbnails of pictures and videos. */
import type { StoredPicture } from '../../shared/attachment_records';
import { log } from '../../util/logger';
import type { Thumbnail } from '../../webworker/image_jobs';
import { ImageProcessor } from '../../webworker/image_worker';
import { GoogleChrome, MIME } from './content_types';
import { DecryptedAttachmentsManager } from './decrypted_attachments_manager';
import { makeVideoScreenshot } from './media_files';
import { writeNewAttachmentData } from './stored_files';

/** The longest sides, in pixels, of the avatars and thumbnails that are created. */
export const maxAvatarDetails = { maxSidePlanReupload: 600, maxSideNoReuploadRequired: 200 };
export const maxThumbnailDetails = { maxSide: 200 };

/**
 * The first frame of a video is encoded in this format too, not just the thumbnails.
 */
export const THUMBNAIL_CONTENT_TYPE = MIME.IMAGE_WEBP;

/**
 * The width and height are those of the picture or video itself. Each stored picture carries its
 * own.
 */
interface VisualDetails {
  width?: number;
  height?: number;
  thumbnail: StoredPicture | null;
  /** The first frame of a video. */
  screenshot: StoredPicture | null;
}

/** Stores the thumbnail of a picture or video. Never rejects: other and broken files get no thumbnail. */
export async function captureDimensionsAndScreenshot({
  contentType,
  data,
}: {
  contentType?: string | null;
  data: Uint8Array;
}): Promise<VisualDetails> {
  try {
    if (data.length > 0 && GoogleChrome.isImageTypeSupported(contentType)) {
      return { ...(await capturePicture(data)), screenshot: null };
    }
    if (data.length > 0 && GoogleChrome.isVideoTypeSupported(contentType)) {
      // `await` is needed here: without it, a rejection would bypass the `catch` and make the
      // whole attachment fail.
      return await captureVideo(data);
    }
  } catch (error) {
    log.error(`captureDimensionsAndScreenshot: no thumbnail for a ${contentType} file:`, error);
  }
  // The undefined values are listed on purpose: `processNewAttachment` spreads this result over
  // the record, so they erase a size that the record claimed.
  return { width: undefined, height: undefined, thumbnail: null, screenshot: null };
}

/** Returns a thumbnail. `objectUrl` can also be the path of a stored file. */
export async function makeImageThumbnailBuffer({
  objectUrl,
  contentType,
}: {
  objectUrl: string;
  contentType: string;
}): Promise<Uint8Array> {
  // Unlike `captureDimensionsAndScreenshot`, this function rejects for other types and for broken
  // pictures, so the caller has to deal with the error.
  if (!GoogleChrome.isImageTypeSupported(contentType)) {
    throw new Error(
      'makeImageThumbnailBuffer can only be called with what GoogleChrome image type supports',
    );
  }
  const picture = await DecryptedAttachmentsManager.getDecryptedBlob(objectUrl, contentType);
  return (await makeThumbnail(await readBytes(picture))).outputBuffer;
}

/** Returns an object URL for the data. The caller must revoke it. */
export function arrayBufferToObjectURL({
  data,
  type,
}: {
  data: Uint8Array;
  type?: string;
}): string {
  return URL.createObjectURL(new Blob([data as Uint8Array<ArrayBuffer>], { type }));
}

/**
 * Fetches whatever URL it gets. `readUrl` in `save.ts` therefore checks the scheme before it calls
 * this.
 */
export async function urlToBlob(url: string): Promise<Blob> {
  return (await fetch(url)).blob();
}

async function capturePicture(data: Uint8Array) {
  const { outputBuffer, width, height, contentType, source } = await makeThumbnail(data);
  // The thumbnail becomes an encrypted file of its own, and the record keeps only its path.
  const path = await writeNewAttachmentData(outputBuffer);
  return {
    width: source.width,
    height: source.height,
    thumbnail: { path, contentType, width, height },
  };
}

async function captureVideo(data: Uint8Array): Promise<VisualDetails> {
  // The video element needs a URL, so the data is exposed as an object URL until the frame has
  // been taken.
  const objectUrl = arrayBufferToObjectURL({ data });
  try {
    const contentType = THUMBNAIL_CONTENT_TYPE;
    const frame = await readBytes(await makeVideoScreenshot({ objectUrl, contentType }));
    // The frame goes through the same steps as a picture, so its size becomes the size of the
    // video. It is stored only afterwards: if no thumbnail can be made of it, no screenshot file
    // is left behind.
    const { width, height, thumbnail } = await capturePicture(frame);
    const path = await writeNewAttachmentData(frame);
    return { width, height, thumbnail, screenshot: { path, contentType, width, height } };
  } finally {
    // Runs after a failure as well. Otherwise the URL would keep the whole video in memory.
    URL.revokeObjectURL(objectUrl);
  }
}

async function makeThumbnail(picture: Uint8Array): Promise<Thumbnail> {
  const { maxSide } = maxThumbnailDetails;
  const thumbnail = await ImageProcessor.processForInConversationThumbnail(picture, maxSide);
  // Turns an empty result into an error, so that `captureDimensionsAndScreenshot` logs it and
  // returns no thumbnail.
  if (!thumbnail) {
    throw new Error('makeImageThumbnailBuffer failed to processForInConversationThumbnail');
  }
  return thumbnail;
}

async function readBytes(blob: Blob): Promise<Uint8Array> {
  return new Uint8Array(await blob.arrayBuffer());
}
