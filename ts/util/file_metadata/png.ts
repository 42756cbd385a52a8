import { join, readText } from './bytes';
import { reduceToOrientation } from './exif';

const SIGNATURE_LENGTH = 8;
/** The bytes of a chunk besides its content: length, name and checksum. */
const CHUNK_FRAME = 12;
/**
 * The chunks that we keep: those for colours, transparency and animation, and all whose name begins with a
 * capital letter, without which the picture cannot be shown.
 */
const NEEDED =
  /^(?:[A-Z]...|tRNS|gAMA|cHRM|sRGB|iCCP|cICP|mDCV|cLLI|sBIT|bKGD|pHYs|acTL|fcTL|fdAT)$/;

export function cleanPng(bytes: Uint8Array): Uint8Array[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const parts = [bytes.subarray(0, SIGNATURE_LENGTH)];
  let position = SIGNATURE_LENGTH;
  while (position + CHUNK_FRAME <= bytes.length) {
    const end = position + CHUNK_FRAME + view.getUint32(position);
    const name = readText(bytes, position + 4, 4);
    const chunk = bytes.subarray(position, end);
    if (NEEDED.test(name)) parts.push(chunk);
    if (name === 'eXIf') parts.push(...makeExifChunk(chunk.subarray(8, -4)));
    if (name === 'IEND') break;
    position = end;
  }
  return parts;
}

function makeExifChunk(content: Uint8Array): Uint8Array[] {
  const exif = reduceToOrientation(content);
  if (!exif) return [];
  const named = join([new TextEncoder().encode('eXIf'), exif]);
  const numbers = new DataView(new ArrayBuffer(8));
  numbers.setUint32(0, exif.length);
  numbers.setUint32(4, computeChecksum(named));
  return [new Uint8Array(numbers.buffer, 0, 4), named, new Uint8Array(numbers.buffer, 4)];
}

/** CRC-32 */
function computeChecksum(bytes: Uint8Array): number {
  let sum = 0xffffffff;
  for (const byte of bytes) {
    sum ^= byte;
    for (let bit = 0; bit < 8; bit++) sum = (sum >>> 1) ^ (sum & 1 ? 0xedb88320 : 0);
  }
  return (sum ^ 0xffffffff) >>> 0;
}
