/**
 * Returns a random version 4 UUID from the platform's `crypto`.
 */
export function uuidV4(): string {
  return crypto.randomUUID();
}
