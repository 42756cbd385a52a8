import { join, readText } from './bytes';
import { reduceToOrientation } from './exif';

const [START_OF_SCAN, END, COMMENT] = [0xda, 0xd9, 0xfe];
const [APP0, APP1, APP2, APP14, APP15] = [0xe0, 0xe1, 0xe2, 0xee, 0xef];
const EXIF = 'Exif\0\0';
const SEGMENT_HEADER = 4;

/**
 * Removes comments and metadata, except for the orientation and the colour profile. Also removes everything
 * after the end of the picture, where phones may store videos and more pictures.
 */
export function cleanJpeg(bytes: Uint8Array): Uint8Array[] {
  const parts = [bytes.subarray(0, 2)];
  let position = 2;
  while (position + SEGMENT_HEADER <= bytes.length && bytes[position] === 0xff) {
    const marker = bytes[position + 1];
    if (marker === END) break;
    const length = bytes[position + 2] * 256 + bytes[position + 3];
    const end =
      marker === START_OF_SCAN ? findEndOfScan(bytes, position + 2) : position + 2 + length;
    // Skip padding bytes before a marker.
    if (marker === 0xff) position += 1;
    else {
      parts.push(cleanSegment(marker, bytes.subarray(position, end)));
      position = end;
    }
  }
  const isAtEnd = bytes[position] === 0xff && bytes[position + 1] === END;
  return [...parts, bytes.subarray(position, isAtEnd ? position + 2 : undefined)];
}

function cleanSegment(marker: number, segment: Uint8Array): Uint8Array {
  const nothing = segment.subarray(0, 0);
  if (marker === COMMENT) return nothing;
  if (marker < APP0 || marker > APP15) return segment;
  const name = readText(segment, SEGMENT_HEADER, 12);
  if (marker === APP1 && name.startsWith(EXIF)) {
    const exif = reduceToOrientation(segment.subarray(SEGMENT_HEADER + EXIF.length));
    if (!exif) return nothing;
    const header = [0xff, APP1, 0, exif.length + EXIF.length + 2];
    return join([Uint8Array.of(...header), new TextEncoder().encode(EXIF), exif]);
  }
  const isNeeded =
    (marker === APP0 && name.startsWith('JFIF\0')) ||
    (marker === APP2 && name.startsWith('ICC_PROFILE\0')) ||
    (marker === APP14 && name.startsWith('Adobe'));
  return isNeeded ? segment : nothing;
}

/**
 * Returns the end of the picture's data: the next byte 0xff that is not followed by 0 or a restart marker.
 */
function findEndOfScan(bytes: Uint8Array, start: number): number {
  let position = bytes.indexOf(0xff, start);
  while (position >= 0) {
    const next = bytes[position + 1];
    if (next !== 0 && next !== 0xff && !(next >= 0xd0 && next <= 0xd7)) return position;
    position = bytes.indexOf(0xff, position + 1);
  }
  return bytes.length;
}
