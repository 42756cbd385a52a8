/**
 * Removes what pictures and videos tell of the place, the camera and the people, without encoding
 * them anew. What decides how they look stays: orientation, colours, frames and loops.
 */
import { cleanBoxes } from './boxes';
import { join, readText } from './bytes';
import { cleanGif } from './gif';
import { cleanJpeg } from './jpeg';
import { cleanPng } from './png';
import { cleanTiff } from './tiff';
import { cleanWebp } from './webp';

type Clean = (bytes: Uint8Array) => Uint8Array[];

/** By the text that the file begins with, since the type that it claims can be wrong. */
const FORMATS: [start: RegExp, clean: Clean][] = [
  [/^\xff\xd8\xff/, cleanJpeg],
  [/^\x89PNG/, cleanPng],
  [/^GIF8[79]a/, cleanGif],
  [/^RIFF.{4}WEBP/s, cleanWebp],
  [/^(?:II\*\0|MM\0\*)/, bytes => [cleanTiff(bytes)]],
  [/^.{4}(?:ftyp|moov|mdat|wide|free|skip)/s, bytes => [cleanBoxes(bytes)]],
];

/** Returns any other file as it is, and as much of a damaged one as there is. */
export function removeMetadata(bytes: Uint8Array): Uint8Array {
  const start = readText(bytes, 0, 12);
  const clean = FORMATS.find(([pattern]) => pattern.test(start))?.[1];
  return clean ? join(clean(bytes)) : bytes;
}
