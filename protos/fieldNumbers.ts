/** Raise this with every field added to `Content`. */
export const HIGHEST_KNOWN_CONTENT_FIELD_NUMBER = 18;

const HIGHEST_FIELD_NUMBER = 2 ** 31 - 1;
const LONGEST_VARINT = 10;

type Varint = { value: number; end: number };

/**
 * Returns the numbers of a message's top-level fields in their order, including repeated ones, or null if the
 * bytes are no message. Generated decoders skip unknown fields, so this is how fields of newer versions are
 * detected.
 */
export function topLevelFieldNumbers(bytes: Uint8Array): number[] | null {
  const numbers: number[] = [];
  let position = 0;
  while (position < bytes.length) {
    const key = readVarint(bytes, position);
    if (!key) return null;
    const number = Math.floor(key.value / 8);
    if (number < 1 || number > HIGHEST_FIELD_NUMBER) return null;
    const end = findFieldEnd(bytes, key.end, key.value % 8);
    if (end === null || end > bytes.length) return null;
    numbers.push(number);
    position = end;
  }
  return numbers;
}

function findFieldEnd(bytes: Uint8Array, start: number, wireType: number): number | null {
  switch (wireType) {
    case 0:
      return readVarint(bytes, start)?.end ?? null;
    case 1:
      return start + 8;
    case 2: {
      const length = readVarint(bytes, start);
      return length && length.end + length.value;
    }
    case 5:
      return start + 4;
    default:
      return null;
  }
}

function readVarint(bytes: Uint8Array, start: number): Varint | null {
  let value = 0;
  for (let i = 0; i < LONGEST_VARINT && start + i < bytes.length; i++) {
    const byte = bytes[start + i]!;
    value += (byte & 0x7f) * 2 ** (7 * i);
    if (byte < 0x80) return { value, end: start + i + 1 };
  }
  return null;
}
