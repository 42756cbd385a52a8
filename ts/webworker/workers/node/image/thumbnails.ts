/** Squares of the first frame, small pictures enlarged. */
import type { Sharp } from 'sharp';
import type { PictureFile } from '../../../image_jobs';
import { encodeWebp, hasTimedOut, MAX_SECONDS, openFirstFrame, readMetadata } from './picture';

export async function processForInConversationThumbnail(
  bytes: Uint8Array,
  maxSidePx: number,
): Promise<PictureFile | null> {
  const metadata = await readMetadata(bytes);
  if (!metadata) return null;
  const square = cutSquare(openFirstFrame(bytes, metadata), maxSidePx);
  try {
    const thumbnail = await encodeWebp(square.timeout({ seconds: MAX_SECONDS }));
    return { ...thumbnail, isAnimated: metadata.isAnimated };
  } catch (error) {
    throw hasTimedOut(error) ? new Error('Image processing timed out') : error;
  }
}

export async function processForLinkPreviewThumbnail(
  bytes: Uint8Array,
  maxSidePx: number,
): Promise<PictureFile | null> {
  const metadata = await readMetadata(bytes);
  return metadata && encodeWebp(cutSquare(openFirstFrame(bytes, metadata), maxSidePx));
}

function cutSquare(picture: Sharp, side: number): Sharp {
  return picture.resize(side, side, { fit: 'cover', position: 'centre' });
}
