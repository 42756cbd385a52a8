/** Measures storing files and pictures, compared with storing plain bytes. */
import { randomBytes } from 'node:crypto';
import sharp from 'sharp';
import type {} from './files_page';
import { measureMedian } from './measure';
import type { Row } from './row';
import { withInbox } from './with_inbox';

/**
 * Ten million bytes, the "10 MB" of the first row, which are created in the window from this
 * number instead of being sent there.
 */
const FILE_SIZE = 10_000_000;
const PICTURE_SIDES = { width: 3000, height: 2200 };
const ROUNDS = 15;

/**
 * Returns one row for storing bytes and one for thumbnails. The window measures all times except
 * the bare drawing, which runs in this process with `sharp` alone.
 */
export async function benchFiles(): Promise<Row[]> {
  return withInbox({ module: 'bench/files_page.ts' }, async inbox => {
    const [storing, sending, encrypting] = await inbox.page.evaluate(
      size => window.benchFiles.measureStoring(size),
      FILE_SIZE,
    );
    const picture = await takePhoto();
    // The picture travels to the window as base64 text and is decoded there before any clock
    // starts, so this transfer isn't part of the times.
    const [thumbnail, pictureSending] = await inbox.page.evaluate(
      bytes => window.benchFiles.measureThumbnail(bytes),
      picture.toString('base64'),
    );
    const bare = await measureBareThumbnail(picture);
    return [
      {
        what: 'store 10 MB and read them back',
        ours: `${storing.toFixed(0)} ms`,
        beside: `${sending.toFixed(0)} ms (plain bytes to the main process and back) + ${encrypting.toFixed(0)} ms (bare encryption and decryption)`,
        ratio: storing / (sending + encrypting),
        aim: 1.3,
      },
      {
        what: `a picture of ${(picture.length / 1e6).toFixed(1)} MB until its thumbnail is stored`,
        ours: `${thumbnail.toFixed(0)} ms`,
        beside: `${bare.toFixed(0)} ms to draw it + ${pictureSending.toFixed(0)} ms to send its bytes once`,
        ratio: thumbnail / (bare + pictureSending),
        aim: 3,
      },
    ];
  });
}

/** Returns a picture with as much noise as a real photo, so that its file is about as large. */
async function takePhoto(): Promise<Buffer> {
  const { width, height } = PICTURE_SIDES;
  // The noise has half the picture's sides, so both must be even: 1500 × 1100 pixels with 3
  // channels need exactly 4,950,000 random bytes.
  const grain = { width: width / 2, height: height / 2, channels: 3 as const };
  const pixels = randomBytes(grain.width * grain.height * 3);
  // Enlarging makes the grain coarser than single pixels. The linear step then maps 0 to 70 and
  // 255 to 172, which lowers the contrast without clipping.
  const picture = sharp(pixels, { raw: grain }).resize(width, height).linear(0.4, 70);
  return picture.jpeg({ quality: 90 }).toBuffer();
}

async function measureBareThumbnail(picture: Buffer): Promise<number> {
  return measureMedian(ROUNDS, () => sharp(picture).resize(200, 200).webp().toBuffer());
}
