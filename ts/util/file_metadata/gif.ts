import { readText } from './bytes';

const [EXTENSION, IMAGE] = [0x21, 0x2c];
const [COMMENT, APPLICATION] = [0xfe, 0xff];
const [FILE_HEADER, IMAGE_HEADER] = [13, 10];
/** The application extensions that we keep: they contain the number of loops and the colour profile. */
const NEEDED_APPLICATIONS = /^(?:NETSCAPE2\.0|ANIMEXTS1\.0|ICCRGBG1012)$/;

export function cleanGif(bytes: Uint8Array): Uint8Array[] {
  let position = FILE_HEADER + getTableLength(bytes[FILE_HEADER - 3]);
  const parts = [bytes.subarray(0, position)];
  while (position < bytes.length && (bytes[position] === EXTENSION || bytes[position] === IMAGE)) {
    const isImage = bytes[position] === IMAGE;
    const label = bytes[position + 1];
    const table = isImage ? getTableLength(bytes[position + IMAGE_HEADER - 1]) : 0;
    const end = skipBlocks(bytes, position + (isImage ? IMAGE_HEADER + table + 1 : 2));
    const isNeeded =
      isImage ||
      (label !== COMMENT &&
        (label !== APPLICATION || NEEDED_APPLICATIONS.test(readText(bytes, position + 3, 11))));
    if (isNeeded) parts.push(bytes.subarray(position, end));
    position = end;
  }
  // The last byte marks the end of the file.
  return [...parts, bytes.subarray(position, position + 1)];
}

/** Returns the length of the colour table, or 0 if there is none. */
function getTableLength(flags: number): number {
  return flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0;
}

function skipBlocks(bytes: Uint8Array, start: number): number {
  let position = start;
  while (position < bytes.length && bytes[position] !== 0) position += bytes[position] + 1;
  return position + 1;
}
