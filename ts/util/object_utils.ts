/** `Object.entries` that keeps the type of the keys. */
export function objectEntries<T extends object>(record: T): Array<[keyof T, T[keyof T]]> {
  return Object.entries(record) as Array<[keyof T, T[keyof T]]>;
}
