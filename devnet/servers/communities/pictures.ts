import { crc32, deflateSync } from 'node:zlib';

const SIDE = 128;
const SIGNATURE = Buffer.from('89504e470d0a1a0a', 'hex');
const GREY = 0;
const TRUE_COLOUR = 2;

/** Returns a PNG with a disc. The colours are those of the background and the disc. */
export function drawPicture([ground, disc]: number[]): Buffer {
  const rows = Buffer.alloc(SIDE * (1 + SIDE * 3));
  for (let y = 0; y < SIDE; y++) {
    for (let x = 0; x < SIDE; x++) {
      const isInside = Math.hypot(x - SIDE / 2, y - SIDE / 2) < SIDE / 3;
      rows.writeUIntBE(isInside ? disc : ground, y * (1 + SIDE * 3) + 1 + x * 3, 3);
    }
  }
  return encode(SIDE, [8, TRUE_COLOUR], rows);
}

/**
 * Returns a black PNG. With 23,000 pixels a side it has 64 KB, but takes gigabytes of memory when decoded.
 */
export function drawHugePicture(side: number): Buffer {
  return encode(side, [1, GREY], Buffer.alloc(side * (1 + Math.ceil(side / 8))));
}

function encode(side: number, format: [bitDepth: number, colours: number], rows: Buffer): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(side, 0);
  header.writeUInt32BE(side, 4);
  header.set(format, 8);
  const image = chunk('IDAT', deflateSync(rows));
  return Buffer.concat([SIGNATURE, chunk('IHDR', header), image, chunk('IEND', Buffer.alloc(0))]);
}

function chunk(type: string, data: Buffer): Buffer {
  const content = Buffer.concat([Buffer.from(type), data]);
  const ends = [data.length, crc32(content)].map(number => {
    const bytes = Buffer.alloc(4);
    bytes.writeUInt32BE(number);
    return bytes;
  });
  return Buffer.concat([ends[0], content, ends[1]]);
}
