/** Helpers for reading and writing bytes. */

export function readText(bytes: Uint8Array, start: number, length: number): string {
  // Makes one character of each byte, so only ASCII and Latin-1 come out right. Past the end of
  // the bytes, the text is shorter than `length`.
  return String.fromCharCode(...bytes.subarray(start, start + length));
}

export function join(parts: Uint8Array[]): Uint8Array {
  // Adds up the sizes first, since a typed array cannot grow. No parts give an empty array.
  const whole = new Uint8Array(parts.reduce((size, part) => size + part.length, 0));
  let position = 0;
  for (const part of parts) {
    whole.set(part, position);
    position += part.length;
  }
  return whole;
}
