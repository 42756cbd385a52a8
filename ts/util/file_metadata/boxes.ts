/**
 * Removes metadata from MP4, QuickTime, HEIC and AVIF files. They consist of boxes that refer to positions in
 * the file, so nothing may move. Metadata is therefore overwritten with zeros.
 */
import { readText } from './bytes';

interface Place {
  start: number;
  end: number;
}

interface Box extends Place {
  name: string;
  nameStart: number;
}

/** The types of boxes with metadata, such as place, author and device. */
const DESCRIPTIONS = ['udta', 'uuid', 'meta'];
/** The types of boxes that contain further boxes. The last one is the short video in a moving photo. */
const PARENTS = ['moov', 'trak', 'mpvd'];
const PICTURE_METADATA = ['Exif', 'mime'];

export function cleanBoxes(original: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(original);
  const view = new DataView(bytes.buffer);
  try {
    cleanBetween(view, 0, bytes.length);
  } catch (error) {
    // The file is damaged. Send it anyway. Only the metadata found so far is removed.
    if (!(error instanceof RangeError)) throw error;
  }
  return bytes;
}

function cleanBetween(view: DataView, start: number, end: number): void {
  for (const box of listBoxes(view, start, end)) {
    if (PARENTS.includes(box.name)) cleanBetween(view, box.start, box.end);
    const items = box.name === 'meta' ? findItems(view, box) : undefined;
    if (items) for (const item of items) erase(view, item.start, item.end);
    else if (DESCRIPTIONS.includes(box.name)) {
      new Uint8Array(view.buffer).set(new TextEncoder().encode('free'), box.nameStart);
      erase(view, box.start, box.end);
    }
  }
}

function listBoxes(view: DataView, start: number, end: number): Box[] {
  const boxes: Box[] = [];
  for (let position = start; position + 8 <= end; ) {
    const shortSize = view.getUint32(position);
    const isLong = shortSize === 1;
    const size = isLong ? Number(view.getBigUint64(position + 8)) : shortSize || end - position;
    const header = isLong ? 16 : 8;
    if (size < header) break;
    const name = readText(new Uint8Array(view.buffer), position + 4, 4);
    const place = { start: position + header, end: Math.min(position + size, end) };
    boxes.push({ name, nameStart: position + 4, ...place });
    position += size;
  }
  return boxes;
}

function erase(view: DataView, start: number, end: number): void {
  new Uint8Array(view.buffer).fill(0, start, end);
}

/** Returns where a picture's metadata is, or undefined if the file is no picture. */
function findItems(view: DataView, meta: Box): Place[] | undefined {
  const boxes = listBoxes(view, meta.start + 4, meta.end);
  const [infos, locations, data] = ['iinf', 'iloc', 'idat'].map(wanted =>
    boxes.find(({ name }) => name === wanted),
  );
  if (!infos || !locations) return undefined;
  const ids = findMetadataIds(view, infos);
  return readLocations(view, locations, data).flatMap(({ id, places }) =>
    ids.has(id) ? places : [],
  );
}

function findMetadataIds(view: DataView, infos: Box): Set<number> {
  const countLength = view.getUint8(infos.start) === 0 ? 2 : 4;
  const ids = new Set<number>();
  for (const { start } of listBoxes(view, infos.start + 4 + countLength, infos.end)) {
    const isLong = view.getUint8(start) > 2;
    const id = isLong ? view.getUint32(start + 4) : view.getUint16(start + 4);
    const kind = readText(new Uint8Array(view.buffer), start + (isLong ? 10 : 8), 4);
    if (PICTURE_METADATA.includes(kind)) ids.add(id);
  }
  return ids;
}

function readLocations(view: DataView, { start }: Box, data: Box | undefined) {
  let position = start;
  const read = (length: number): number => {
    let value = 0;
    for (const end = position + length; position < end; position++) {
      value = value * 256 + view.getUint8(position);
    }
    return value;
  };
  const version = read(1);
  position += 3;
  const [sizes, moreSizes] = [read(1), read(1)];
  const [offsetSize, lengthSize, baseSize] = [sizes >> 4, sizes & 15, moreSizes >> 4];
  const indexSize = version > 0 ? moreSizes & 15 : 0;
  return Array.from({ length: read(version < 2 ? 2 : 4) }, () => {
    const id = read(version < 2 ? 2 : 4);
    const isInside = version > 0 && (read(2) & 15) === 1;
    position += 2;
    const base = read(baseSize) + (isInside ? (data?.start ?? 0) : 0);
    const places = Array.from({ length: read(2) }, (): Place => {
      position += indexSize;
      const from = base + read(offsetSize);
      return { start: from, end: from + read(lengthSize) };
    });
    return { id, places };
  });
}
