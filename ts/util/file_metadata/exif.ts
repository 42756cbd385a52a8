/** Reduces a camera's metadata (Exif) to the orientation, which is needed to show the picture upright. */

const ORIENTATION_TAG = 0x112;
const UPRIGHT = 1;
const ENTRY_LENGTH = 12;

/** Returns the camera's data with nothing but the orientation, or undefined for an upright picture. */
export function reduceToOrientation(exif: Uint8Array): Uint8Array | undefined {
  const orientation = readOrientation(exif);
  if (orientation === UPRIGHT) return undefined;
  const reduced = new Uint8Array(26);
  const view = new DataView(reduced.buffer);
  // The header (byte order, version, position of the list), then a list whose only entry is the orientation.
  const fields = [0x4d4d, 42, 0, 8, 1, ORIENTATION_TAG, 3, 0, 1, orientation];
  for (const [index, field] of fields.entries()) view.setUint16(index * 2, field);
  return reduced;
}

function readOrientation(exif: Uint8Array): number {
  const view = new DataView(exif.buffer, exif.byteOffset, exif.byteLength);
  try {
    const isLittleEndian = view.getUint16(0) === 0x4949;
    const list = view.getUint32(4, isLittleEndian);
    const count = view.getUint16(list, isLittleEndian);
    for (let index = 0; index < count; index++) {
      const entry = list + 2 + index * ENTRY_LENGTH;
      if (view.getUint16(entry, isLittleEndian) !== ORIENTATION_TAG) continue;
      const orientation = view.getUint16(entry + 8, isLittleEndian);
      return orientation >= 1 && orientation <= 8 ? orientation : UPRIGHT;
    }
  } catch {
    // The data is damaged, so its orientation is unknown.
  }
  return UPRIGHT;
}
