/** Opens pictures, most of which come from others: a small file can hold one that fills the memory. */
import sharp, { type Sharp } from 'sharp';
import type { ImageMetadataDetails, PictureFile } from '../../../image_jobs';

/** All frames counted that are decoded; each takes up to four bytes. Most phones stay below. */
const MAX_PIXELS = 55_000_000;
/** The user's own choice, which phones may have taken with all that they can. */
const MAX_OWN_PIXELS = 210_000_000;
/** Its decoder needs five times the memory of the others. */
const AVIF_SHARE = 1 / 5;

/** For what somebody waits for. */
export const defaultTimeoutProcessingSeconds = 7;

const webpDefaultQuality = 80;

/** The library would also read vector graphics, which are programs more than pictures. */
const READABLE_FORMATS = ['Jpeg', 'Png', 'Webp', 'Nsgif', 'Tiff', 'Heif'];
sharp.block({ operation: ['VipsForeignLoad'] });
sharp.unblock({ operation: READABLE_FORMATS.map(name => `VipsForeignLoad${name}`) });
// no picture is asked for twice
sharp.cache(false);

/** Null for whatever is no picture. */
export function readMetadata(bytes: Uint8Array): Promise<ImageMetadataDetails | null> {
  return readMetadataOrThrow(bytes).catch(() => null);
}

/** Reads no further than the header. */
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

/** Only stills can be turned upright. */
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

/** Whether the picture took longer than it was given with `timeout`. */
export function hasTimedOut(error: unknown): boolean {
  return /timeout: \d+% complete/.test((error as Error).message);
}

function getLimits(format: string, isOwnChoice: boolean) {
  const maxPixels = isOwnChoice ? MAX_OWN_PIXELS : MAX_PIXELS;
  return {
    limitInputPixels: format === 'avif' ? maxPixels * AVIF_SHARE : maxPixels,
    // some phones write headers that the library warns of
    failOn: 'error' as const,
  };
}
