/** Opens pictures with limits, because a small file of a stranger may decode to gigabytes. */
import sharp, { type Sharp } from 'sharp';
import type { ImageMetadataDetails, PictureFile } from '../../../image_jobs';

/**
 * The limit for all decoded frames together. A pixel takes up to four bytes. Photos of most phones are
 * smaller.
 */
const MAX_PIXELS = 55_000_000;
/** The limit for pictures that the user has chosen, such as photos at the full resolution of a phone. */
const MAX_OWN_PIXELS = 210_000_000;
/** The AVIF decoder needs five times as much memory, so its limit is lower. */
const AVIF_SHARE = 1 / 5;

/** The time-out for pictures that the user is waiting for. */
export const defaultTimeoutProcessingSeconds = 7;

const webpDefaultQuality = 80;

/**
 * The library could open more formats, such as vector graphics, which can contain code. Those are blocked.
 */
const READABLE_FORMATS = ['Jpeg', 'Png', 'Webp', 'Nsgif', 'Tiff', 'Heif'];
sharp.block({ operation: ['VipsForeignLoad'] });
sharp.unblock({ operation: READABLE_FORMATS.map(name => `VipsForeignLoad${name}`) });
// No picture is decoded twice, so a cache is useless.
sharp.cache(false);

/** Reads the format and size of a picture. Resolves to null if the bytes are no picture. */
export function readMetadata(bytes: Uint8Array): Promise<ImageMetadataDetails | null> {
  return readMetadataOrThrow(bytes).catch(() => null);
}

/** Reads only the header of the picture. Rejects if the bytes are no picture. */
export async function readMetadataOrThrow(bytes: Uint8Array): Promise<ImageMetadataDetails> {
  const { format, autoOrient, pages } = await sharp(bytes, { limitInputPixels: false }).metadata();
  return {
    size: bytes.length,
    format: format === 'heif' ? 'avif' : format,
    width: autoOrient.width,
    height: autoOrient.height,
    isAnimated: (pages ?? 1) > 1,
  };
}

export function openFirstFrame(bytes: Uint8Array, { format }: ImageMetadataDetails): Sharp {
  return sharp(bytes, { ...getLimits(format, false), autoOrient: true });
}

/** Opens a picture with all frames. Turns it upright, unless it is animated. */
export function openAllFrames(
  bytes: Uint8Array,
  { format, isAnimated }: ImageMetadataDetails,
  { isOwnChoice }: { isOwnChoice: boolean },
): Sharp {
  const limits = getLimits(format, isOwnChoice);
  return sharp(bytes, { ...limits, animated: isAnimated, autoOrient: !isAnimated });
}

export async function encodeWebp(picture: Sharp): Promise<PictureFile> {
  const { data, info } = await picture
    .webp({ quality: webpDefaultQuality })
    .toBuffer({ resolveWithObject: true });
  return {
    outputBuffer: data,
    size: data.length,
    format: 'webp',
    contentType: 'image/webp',
    width: info.width,
    height: info.pageHeight ?? info.height,
    isAnimated: (info.pages ?? 1) > 1,
  };
}

/** Returns true if the error means that an image operation has exceeded its `timeout`. */
export function hasTimedOut(error: unknown): boolean {
  return /timeout: \d+% complete/.test((error as Error).message);
}

function getLimits(format: string, isOwnChoice: boolean) {
  const maxPixels = isOwnChoice ? MAX_OWN_PIXELS : MAX_PIXELS;
  return {
    limitInputPixels: format === 'avif' ? maxPixels * AVIF_SHARE : maxPixels,
    // Ignores warnings, because some phones write slightly invalid headers.
    failOn: 'error' as const,
  };
}
