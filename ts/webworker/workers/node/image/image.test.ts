/*
 * Sends pictures through `ImageProcessor` to the real image worker and checks what comes back. The
 * calls travel over a connection to in-process handlers, which pass them to the worker built at
 * `dist/node/image_worker.mjs`, so the build must exist and be current. The pictures are drawn
 * with `sharp` instead of being stored as files. The last test finds the worker through `/proc`
 * and therefore needs Linux.
 */
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { crc32 } from 'node:zlib';
import sharp from 'sharp';
import { beforeAll, expect, test } from 'vitest';
import { Handlers, type MainHandlers } from '../../../../../runtime/channel/handlers';
import { connectTo } from '../../../../data/testing/connect_database';
import type { AppContract } from '../../../../shared/contract';
import { setMainProcess } from '../../../../shared/main_process';
import { ImageProcessor } from '../../../image_worker';
import { serveImageWorker } from './serve_image_worker';

// The handlers must be registered before a test calls `ImageProcessor`, which reaches them through
// the main process set here. Vitest runs the returned function after the tests of the file.
beforeAll(() => {
  const main: MainHandlers<AppContract, unknown> = new Handlers();
  serveImageWorker(main, path.resolve('dist/node/image_worker.mjs'));
  setMainProcess(connectTo(main));
  return () => setMainProcess(undefined);
});

/** The offset of the width in a PNG file. */
const WIDTH_IN_PNG = 16;

type Format = 'png' | 'jpeg' | 'webp' | 'gif' | 'avif';

/** Draws frames of different colours. A noisy picture has random pixels. */
async function draw(format: Format, width: number, height: number, frames = 1, isNoisy = false) {
  // Three bytes per pixel, with the frames stacked on top of each other.
  const pixels = Buffer.alloc(width * height * frames * 3);
  for (let at = 0; at < pixels.length; at++) {
    // Frame 0 gets the value 0, frame 1 gets 40 and frame 3 gets 120. A byte wraps at 256, so
    // frame 7 gets 24 instead of 280, but the ten frames of the longest animation here still
    // differ. The noise is computed from the position, so each run draws the same picture.
    pixels[at] = isNoisy ? (at * at * 31) >> 7 : 40 * Math.floor(at / (width * height * 3));
  }
  // `pageHeight` tells where to cut the stack into frames: four frames of 700x700 are one image of
  // 700x2800 with a page height of 700.
  const raw = { width, height: height * frames, channels: 3 as const, pageHeight: height };
  return new Uint8Array(await sharp(pixels, { raw })[format]().toBuffer());
}

const areSame = (a: Uint8Array, b: Uint8Array) => Buffer.compare(a, b) === 0;

test.each([
  // The picture, where it comes from, and the resulting avatar, followed by its still version if there is
  // one.
  [['png', 2000, 1500], 'picked', 'webp 600x600'],
  [['png', 100, 800], 'picked', 'webp 100x600'],
  [['webp', 600, 600], 'picked', 'the same'],
  [['webp', 601, 601], 'picked', 'webp 600x600'],
  [['webp', 601, 601], 'our other device', 'the same'],
  [['webp', 300, 300, 3], 'picked', 'the same, webp 200x200'],
  [['gif', 700, 700, 4], 'picked', 'webp 600x600 moving, webp 200x200'],
  [['webp', 300, 300], 'somebody else', 'webp 200x200'],
  [['gif', 700, 700, 4], 'somebody else', 'webp 200x200 moving, webp 200x200'],
  [['png', 50, 20], 'somebody else', 'webp 50x20'],
] as const)(
  'as a profile picture, %o from "%s" becomes %s',
  async ([format, width, height, frames], source, expected) => {
    const picture = await draw(format, width, height, frames);
    const isOurs = source !== 'somebody else';
    // "picked" gives the flags true and false, "our other device" true and true, and "somebody
    // else" false and true. The second pair raises the limit from 600 to 601, which is why a WebP
    // of 601x601 stays the same only in that case.
    const result = await ImageProcessor.processAvatarData(picture, isOurs, source !== 'picked');
    const { mainAvatarDetails: main, avatarFallback } = result!;
    const shown = [main, avatarFallback].flatMap(file => {
      if (!file) return [];
      if (areSame(file.outputBuffer, picture)) return ['the same'];
      expect(file).toMatchObject({ contentType: 'image/webp', size: file.outputBuffer.length });
      return `${file.format} ${file.width}x${file.height}${file.isAnimated ? ' moving' : ''}`;
    });
    expect(shown.join(', ')).toBe(expected);
  },
);

test('keeps a GIF if converting it would make it larger', async () => {
  // For so few pixels, the WebP file is larger than the GIF, so the original bytes must come back.
  // With a single frame there is also no fallback.
  const gif = await draw('gif', 3, 2);
  const result = await ImageProcessor.processAvatarData(gif, true, false);
  expect(result).toMatchObject({
    mainAvatarDetails: { outputBuffer: gif, format: 'gif', contentType: 'image/gif' },
    avatarFallback: null,
  });
});

test('shrinks only pictures that are too large to send, and only lossy formats', async () => {
  const shrink = async (picture: Uint8Array, maxSizeBytes = 10_000_000) => {
    const result = await ImageProcessor.processForFileServerUpload(picture, 2000, maxSizeBytes);
    if (!result) return null;
    const { outputBuffer, width, height, format, size } = result;
    expect(size).toBe(outputBuffer.length);
    return areSame(outputBuffer, picture) ? 'the same' : `${format} ${width}x${height}`;
  };
  const noisy = await draw('jpeg', 1000, 500, 1, true);
  // The longer side becomes 2000 and the other follows: 2000 * 2000 / 3000 is 1333. In the next
  // line, 70 * 2000 / 2100 is rounded to 67.
  expect(await shrink(await draw('jpeg', 3000, 2000))).toBe('jpeg 2000x1333');
  expect(await shrink(await draw('avif', 2100, 70))).toBe('avif 2000x67');
  // PNG is lossless, so this picture keeps its width of 3000 although the limit is 2000.
  expect(await shrink(await draw('png', 3000, 20))).toBe('the same');
  expect(await shrink(noisy)).toBe('the same');
  // A file exactly as large as the limit already counts as too large. It is encoded again at the
  // same dimensions, as only its bytes have to shrink.
  expect(await shrink(noisy, noisy.length)).toBe('jpeg 1000x500');
  // When no acceptable encoding fits, the result is null. A GIF over the limit also gives null,
  // because it is not encoded again.
  expect(await shrink(noisy, 1000)).toBeNull();
  expect(await shrink(await draw('gif', 500, 500, 2), 100)).toBeNull();
});

test('returns the size of rotated and animated pictures as displayed, and makes square thumbnails', async () => {
  // Orientation 6 only adds a tag that asks viewers for a quarter turn. The stored pixels stay
  // 300x200, but the picture is displayed as 200x300.
  const lying = new Uint8Array(
    await sharp(await draw('jpeg', 300, 200))
      .withMetadata({ orientation: 6 })
      .toBuffer(),
  );
  const moving = await draw('gif', 100, 80, 10);
  expect(await ImageProcessor.imageMetadata(lying)).toMatchObject({ width: 200, height: 300 });
  expect(await ImageProcessor.imageMetadata(moving)).toEqual({
    size: moving.length,
    format: 'gif',
    width: 100,
    height: 80,
    isAnimated: true,
  });
  // The picture of 50x30 must also become 200x200: unlike avatars, thumbnails are enlarged.
  for (const picture of [lying, moving, await draw('png', 50, 30)]) {
    const square = { width: 200, height: 200, format: 'webp' };
    expect(await ImageProcessor.processForInConversationThumbnail(picture, 200)).toMatchObject({
      ...square,
      isAnimated: picture === moving,
    });
    expect(await ImageProcessor.processForLinkPreviewThumbnail(picture, 200)).toMatchObject(square);
  }
});

test('refuses invalid and hostile pictures and goes on working', async () => {
  // The SVG is well formed, but its loader is blocked; the 50 zero bytes match no format. Both
  // give null, except for an avatar that is meant for upload, where the caller gets the error.
  const svg = new TextEncoder().encode(
    '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="5" height="5"/></svg>',
  );
  for (const bytes of [svg, new Uint8Array(50)]) {
    expect(await ImageProcessor.imageMetadata(bytes)).toBeNull();
    expect(await ImageProcessor.processForFileServerUpload(bytes, 2000, 1e7)).toBeNull();
    expect(await ImageProcessor.processForInConversationThumbnail(bytes, 200)).toBeNull();
    expect(await ImageProcessor.processAvatarData(bytes, false, true)).toBeNull();
    await expect(ImageProcessor.processAvatarData(bytes, true, false)).rejects.toThrow(
      /^Error: Input buffer/,
    );
  }
  // Claims 16,000 x 16,000 pixels, which is 256 million and above even the limit for the user's
  // own pictures, in a file of a few dozen bytes.
  const huge = Buffer.from(await draw('png', 1, 1));
  huge.writeUInt32BE(16_000, WIDTH_IN_PNG);
  huge.writeUInt32BE(16_000, WIDTH_IN_PNG + 4);
  // The checksum of the PNG header covers the chunk's type and its 13 bytes of data, at 12 to 28,
  // and is stored at 29. It has to match the new size, so that the pixel limit is what refuses the
  // file.
  huge.writeUInt32BE(crc32(huge.subarray(WIDTH_IN_PNG - 4, WIDTH_IN_PNG + 13)), WIDTH_IN_PNG + 13);
  const thumbnail = ImageProcessor.processForInConversationThumbnail(huge, 200);
  await expect(thumbnail).rejects.toThrow('exceeds pixel limit');
  await expect(ImageProcessor.imageMetadata(new Uint8Array())).rejects.toThrow(
    'imageMetadata: inputBuffer is required',
  );
});

test('goes on working after a picture has crashed the decoder', async () => {
  const picture = await draw('png', 50, 30);
  // Makes sure that the worker is running before its process is looked up.
  await ImageProcessor.imageMetadata(picture);
  const children = (await readFile(`/proc/self/task/${process.pid}/children`, 'utf8')).split(' ');
  const commands = await Promise.all(
    children.map(child => readFile(`/proc/${child}/cmdline`, 'utf8').catch(() => '')),
  );
  const worker = children[commands.findIndex(command => command.includes('image_worker'))];
  // Imitates a crash in native code, which the worker cannot catch as an exception.
  process.kill(Number(worker), 'SIGSEGV');
  // Calls may fail until a new worker answers. Turning a rejection into a value lets the poll
  // below try again.
  const readWidth = () =>
    ImageProcessor.imageMetadata(picture).then(
      metadata => metadata?.width,
      () => 'failed',
    );
  await expect.poll(readWidth).toBe(50);
});
