/** Converts a picture to an avatar. For an animated picture, also creates an avatar of its first frame. */
import type { Sharp } from 'sharp';
import type { ImageMetadataDetails, PictureFile, ProcessedAvatarData } from '../../../image_jobs';
import {
  defaultTimeoutProcessingSeconds,
  encodeWebp,
  hasTimedOut,
  openAllFrames,
  openFirstFrame,
  readMetadata,
  readMetadataOrThrow,
} from './picture';

/**
 * The width and height of our own avatar, which is uploaded, and of other avatars. Pages use the same values.
 */
const UPLOADED_SIDE = 600;
const OTHER_SIDE = 200;

export async function processAvatarData(
  bytes: Uint8Array,
  planForReupload: boolean,
  remoteChange: boolean,
): Promise<ProcessedAvatarData | null> {
  const metadata = await (planForReupload ? readMetadataOrThrow(bytes) : readMetadata(bytes));
  if (!metadata) return null;
  if (metadata.isAnimated && !['webp', 'gif'].includes(metadata.format)) {
    const mode = planForReupload ? 'PlanForReupload' : 'NoPlanForReupload';
    throw new Error(`process${mode}Avatar: we only support animated images in webp or gif`);
  }
  const main = await makeMainAvatar(bytes, metadata, planForReupload, remoteChange);
  return {
    mainAvatarDetails: main,
    avatarFallback: main.isAnimated ? await makeFallback(main) : null,
  };
}

async function makeMainAvatar(
  bytes: Uint8Array,
  metadata: ImageMetadataDetails,
  planForReupload: boolean,
  remoteChange: boolean,
): Promise<PictureFile> {
  const { format, width, height } = metadata;
  // If our avatar comes from another device and is too large, shrink it to one pixel more than the size for
  // uploads. By this pixel, the page recognises that it still has to upload the smaller avatar.
  const side = planForReupload ? UPLOADED_SIDE + Number(remoteChange) : OTHER_SIDE;
  const input = { outputBuffer: bytes, ...metadata, contentType: `image/${format}` };
  if (format === 'webp' && width <= side && height <= side) return input;
  const isOwnChoice = planForReupload && !remoteChange;
  const shrunk = shrink(openAllFrames(bytes, metadata, { isOwnChoice }), side);
  if (!planForReupload || format !== 'gif') return encodeWebp(shrunk);
  const converted = await convertGif(shrunk);
  return converted && converted.size <= bytes.length ? converted : input;
}

/** Converts a GIF to WebP. Resolves to null if that takes too long. */
async function convertGif(gif: Sharp): Promise<PictureFile | null> {
  try {
    return await encodeWebp(gif.timeout({ seconds: defaultTimeoutProcessingSeconds }));
  } catch (error) {
    if (hasTimedOut(error)) return null;
    throw error;
  }
}

function makeFallback(main: PictureFile): Promise<PictureFile> {
  return encodeWebp(shrink(openFirstFrame(main.outputBuffer, main), OTHER_SIDE));
}

/** Crops to a square, without enlarging smaller pictures. */
function shrink(picture: Sharp, side: number): Sharp {
  return picture.resize(side, side, {
    fit: 'cover',
    position: 'centre',
    withoutEnlargement: true,
  });
}
