/**
 * Removes metadata from TIFF files. They consist of lists of entries that refer to positions in the file, so
 * contents may not move. Entries with metadata are removed, and their contents are overwritten with zeros.
 */

/**
 * The tags of two entries that refer to a list of further entries: data of the camera, and the place where
 * the picture was taken.
 */
const [CAMERA, POSITION] = [34665, 34853];
/**
 * The tags of metadata: titles, people, programs, dates, XMP, IPTC and data of image editors. Layers (37724)
 * are not listed, because they are a part of the picture.
 */
const DESCRIPTIONS = [269, 270, 285, 305, 306, 315, 316, 700, 33432, 33723, 34377, POSITION];
/**
 * The tags that describe the camera. Raw pictures keep them, because programs need them to decode the
 * picture.
 */
const CAMERA_DATA = [271, 272, CAMERA];
/** A file with one of these tags is a raw picture. So is one whose colours are those of a camera's sensor. */
const MARKS_OF_RAW_PICTURES = [330, 50706];
const [COLOURS, COLOURS_OF_SENSOR] = [262, 32803];

const ENTRY_LENGTH = 12;
/** The size of each type of value in bytes. The index is the type's number. */
const TYPE_SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8, 4];

interface Entry {
  start: number;
  tag: number;
  /** The position of the content, if that is longer than four bytes. */
  place: number;
  size: number;
}

export function cleanTiff(original: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(original);
  const view = new DataView(bytes.buffer);
  const isLittleEndian = bytes[0] === 0x49;
  const isCanonRaw = bytes[8] === 0x43 && bytes[9] === 0x52;
  const readShort = (position: number) => view.getUint16(position, isLittleEndian);
  const readLong = (position: number) => view.getUint32(position, isLittleEndian);
  const listEntries = (list: number) =>
    Array.from({ length: readShort(list) }, (_, index): Entry => {
      const start = list + 2 + index * ENTRY_LENGTH;
      const size = (TYPE_SIZES[readShort(start + 2)] ?? 0) * readLong(start + 4);
      return { start, tag: readShort(start), place: readLong(start + 8), size };
    });

  const eraseContent = ({ tag, place, size }: Entry) => {
    if (tag === CAMERA || tag === POSITION) {
      const entries = listEntries(place);
      // Erase the list before the contents of its entries, because entries of a malicious file may refer to
      // their own list.
      bytes.fill(0, place, place + 2 + entries.length * ENTRY_LENGTH);
      for (const entry of entries) eraseContent(entry);
    } else if (size > 4) bytes.fill(0, place, place + size);
  };

  /**
   * Removes private entries from a list of metadata. Returns the position of the next list, because documents
   * have one for each page.
   */
  const cleanList = (list: number): number => {
    const entries = listEntries(list);
    const isRaw =
      isCanonRaw ||
      entries.some(
        ({ tag, start }) =>
          MARKS_OF_RAW_PICTURES.includes(tag) ||
          (tag === COLOURS && readShort(start + 8) === COLOURS_OF_SENSOR),
      );
    const unwanted = isRaw ? DESCRIPTIONS : [...DESCRIPTIONS, ...CAMERA_DATA];
    const kept = entries.filter(({ tag }) => !unwanted.includes(tag));
    const end = list + 2 + entries.length * ENTRY_LENGTH;
    const next = readLong(end);
    for (const [index, { start }] of kept.entries()) {
      bytes.copyWithin(list + 2 + index * ENTRY_LENGTH, start, start + ENTRY_LENGTH);
    }
    const newEnd = list + 2 + kept.length * ENTRY_LENGTH;
    view.setUint16(list, kept.length, isLittleEndian);
    view.setUint32(newEnd, next, isLittleEndian);
    bytes.fill(0, newEnd + 4, end + 4);
    for (const entry of entries) if (!kept.includes(entry)) eraseContent(entry);
    return next;
  };

  try {
    const cleaned = new Set<number>();
    for (let list = readLong(4); list && !cleaned.has(list); list = cleanList(list)) {
      cleaned.add(list);
    }
  } catch (error) {
    // Send a damaged file anyway, without the metadata that was found before the damage.
    if (!(error instanceof RangeError)) throw error;
  }
  return bytes;
}
