/*
 * Walks the chunks of a WebP file, keeps those that the picture needs and replaces Exif data with
 * a version reduced to the orientation. The new Exif chunk goes to the end, and the flags in a
 * leading VP8X chunk are adjusted to match. The file's header is built last, because it contains
 * the length of everything after it.
 */
import { join, readText } from './bytes';
import { reduceToOrientation } from './exif';

const FILE_HEADER = 12;
const CHUNK_HEADER = 8;
const NEEDED = ['VP8 ', 'VP8L', 'VP8X', 'ALPH', 'ANIM', 'ANMF', 'ICCP'];
/** Flags in the file's header, which say that the file contains Exif or XMP metadata. */
const [HAS_EXIF, HAS_XMP] = [0x08, 0x04];

export function cleanWebp(bytes: Uint8Array): Uint8Array[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const parts: Uint8Array[] = [];
  let exif: Uint8Array | undefined;
  let position = FILE_HEADER;
  while (position + CHUNK_HEADER <= bytes.length) {
    const length = view.getUint32(position + 4, true);
    const name = readText(bytes, position, 4);
    // The length does not count the padding byte after odd content: 5 bytes take 8 + 5 + 1 = 14.
    const end = position + CHUNK_HEADER + length + (length % 2);
    // Copy the chunk, because changing the flags below would otherwise change the caller's bytes.
    if (NEEDED.includes(name)) parts.push(new Uint8Array(bytes.subarray(position, end)));
    if (name === 'EXIF') {
      const content = bytes.subarray(position + CHUNK_HEADER, end);
      // Skip the prefix "Exif", which belongs to other formats, but which some programs write here as well.
      const start = readText(content, 0, 6) === 'Exif\0\0' ? 6 : 0;
      exif = reduceToOrientation(content.subarray(start));
    }
    position = end;
  }
  const [first] = parts;
  if (first && readText(first, 0, 4) === 'VP8X') {
    first[CHUNK_HEADER] &= ~(HAS_XMP | HAS_EXIF);
    if (exif) first[CHUNK_HEADER] |= HAS_EXIF;
  }
  if (exif) parts.push(join([makeHeader('EXIF', exif.length), exif]));
  const content = join([new TextEncoder().encode('WEBP'), ...parts]);
  return [makeHeader('RIFF', content.length), content];
}

function makeHeader(name: string, length: number): Uint8Array {
  const header = new Uint8Array(CHUNK_HEADER);
  header.set(new TextEncoder().encode(name));
  new DataView(header.buffer).setUint32(4, length, true);
  return header;
}
