/**
 * Record keys are byte strings. In memory they are texts of one character for each byte, which
 * maps can hold and which sort as the bytes do.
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
