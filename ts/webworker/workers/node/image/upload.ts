/** Makes pictures small enough to be sent. */
import type { ProcessedImageDetails } from '../../../image_jobs';
import { openAllFrames, readMetadata } from './picture';

/** The lossy formats, with the library's names for their encoders. */
const ENCODERS: Record<string, 'jpeg' | 'webp' | 'avif'> = {
  jpeg: 'jpeg',
  webp: 'webp',
  avif: 'avif',
};

/** The qualities that are tried in this order until the file is small enough. */
const QUALITIES = [95, 85, 75, 55, 30];

export async function processForFileServerUpload(
  bytes: Uint8Array,
  maxSidePx: number,
  maxSizeBytes: number,
): Promise<ProcessedImageDetails | null> {
  const metadata = await readMetadata(bytes);
  if (!metadata) return null;
  const encoder = ENCODERS[metadata.format];
  const isSmallEnough =
    bytes.length < maxSizeBytes &&
    (!encoder || Math.max(metadata.width, metadata.height) <= maxSidePx);
  if (isSmallEnough) return { outputBuffer: bytes, ...metadata };
  if (!encoder) return null;

  const picture = openAllFrames(bytes, metadata, { isOwnChoice: true }).resize(
    maxSidePx,
    maxSidePx,
    {
      fit: 'inside',
      withoutEnlargement: true,
    },
  );
  for (const quality of QUALITIES) {
    const outputBuffer = await picture.clone()[encoder]({ quality }).toBuffer();
    if (outputBuffer.length < maxSizeBytes) {
      const details = await readMetadata(outputBuffer);
      return details && { outputBuffer, ...details };
    }
  }
  return null;
}
