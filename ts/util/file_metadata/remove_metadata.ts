/**
 * Removes metadata from pictures and videos, such as place, camera and author, without encoding them again.
 * Keeps everything that affects how they look: orientation, colours, frames and loops.
 */
import { cleanBoxes } from './boxes';
import { join, readText } from './bytes';
import { cleanGif } from './gif';
import { cleanJpeg } from './jpeg';
import { cleanPng } from './png';
import { cleanTiff } from './tiff';
import { cleanWebp } from './webp';

type Clean = (bytes: Uint8Array) => Uint8Array[];

/**
 * The function for each format, by the first bytes of the file. The file's name or content type could be
 * wrong.
 */
const FORMATS: [start: RegExp, clean: Clean][] = [
  [/^\xff\xd8\xff/, cleanJpeg],
  [/^\x89PNG/, cleanPng],
  [/^GIF8[79]a/, cleanGif],
  [/^RIFF.{4}WEBP/s, cleanWebp],
  [/^(?:II\*\0|MM\0\*)/, bytes => [cleanTiff(bytes)]],
  [/^.{4}(?:ftyp|moov|mdat|wide|free|skip)/s, bytes => [cleanBoxes(bytes)]],
];

/** Returns a copy without metadata. Returns files of other formats unchanged. */
export function removeMetadata(bytes: Uint8Array): Uint8Array {
  const start = readText(bytes, 0, 12);
  const clean = FORMATS.find(([pattern]) => pattern.test(start))?.[1];
  return clean ? join(clean(bytes)) : bytes;
}
