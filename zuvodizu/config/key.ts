/**
 * Converts the key of a record from bytes to text, with one character for each byte. Unlike bytes, texts can
 * be keys of a `Map`. They are sorted in the same order as the bytes.
 */
export function keyOf(bytes: Uint8Array): string {
  return String.fromCharCode(...bytes);
}

export function bytesOfKey(key: string): Uint8Array {
  const bytes = new Uint8Array(key.length);
  for (let i = 0; i < key.length; i++) {
    bytes[i] = key.charCodeAt(i);
  }
  return bytes;
}

export function compareKeys(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}
