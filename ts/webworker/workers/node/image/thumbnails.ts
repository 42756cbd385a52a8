/**
 * Makes square thumbnails of pictures. Animated ones are reduced to their first frame, small ones enlarged.
 */
import type { Sharp } from 'sharp';
import type { PictureFile, Thumbnail } from '../../../image_jobs';
import {
  defaultTimeoutProcessingSeconds,
  encodeWebp,
  hasTimedOut,
  openFirstFrame,
  readMetadata,
} from './picture';

/**
 * Resolves to null if `readMetadata` yields nothing. Otherwise the metadata of the source is
 * returned beside the thumbnail.
 */
export async function processForInConversationThumbnail(
  bytes: Uint8Array,
  maxSidePx: number,
): Promise<Thumbnail | null> {
  const source = await readMetadata(bytes);
  if (!source) return null;
  const square = cutSquare(openFirstFrame(bytes, source), maxSidePx);
  try {
    const thumbnail = await encodeWebp(
      square.timeout({ seconds: defaultTimeoutProcessingSeconds }),
    );
    // `isAnimated` follows the spread, so it describes the source and not the single encoded
    // frame.
    return { ...thumbnail, isAnimated: source.isAnimated, source };
  } catch (error) {
    throw hasTimedOut(error) ? new Error('Image processing timed out') : error;
  }
}

export async function processForLinkPreviewThumbnail(
  bytes: Uint8Array,
  maxSidePx: number,
): Promise<PictureFile | null> {
  const metadata = await readMetadata(bytes);
  // A null from `readMetadata` passes through `&&` and becomes the result.
  return metadata && encodeWebp(cutSquare(openFirstFrame(bytes, metadata), maxSidePx));
}

function cutSquare(picture: Sharp, side: number): Sharp {
  // `cover` fills the square and cuts off the rest: with side 100, a picture of 400 x 200 is
  // scaled to 200 x 100 and loses 50 on the left and right.
  return picture.resize(side, side, { fit: 'cover', position: 'centre' });
}
