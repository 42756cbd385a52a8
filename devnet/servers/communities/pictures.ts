import { crc32, deflateSync } from 'node:zlib';

const SIDE = 128;
const SIGNATURE = Buffer.from('89504e470d0a1a0a', 'hex');
const TRUE_COLOUR = 2;

/** A PNG with a disc of the second colour on the first one. */
export function drawPicture([ground, disc]: number[]): Buffer {
  const rows = Buffer.alloc(SIDE * (1 + SIDE * 3));
  for (let y = 0; y < SIDE; y++) {
    for (let x = 0; x < SIDE; x++) {
      const isInside = Math.hypot(x - SIDE / 2, y - SIDE / 2) < SIDE / 3;
      rows.writeUIntBE(isInside ? disc : ground, y * (1 + SIDE * 3) + 1 + x * 3, 3);
    }
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(SIDE, 0);
  header.writeUInt32BE(SIDE, 4);
  header.set([8, TRUE_COLOUR], 8);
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
