/** `Object.entries` that keeps the type of the keys. */
export function objectEntries<T extends object>(record: T): Array<[keyof T, T[keyof T]]> {
  return Object.entries(record) as Array<[keyof T, T[keyof T]]>;
}

/** Returns a copy without the properties that are undefined. */
export function omitUndefined<T extends object>(record: T): T {
  return Object.fromEntries(objectEntries(record).filter(([, value]) => value !== undefined)) as T;
}

export function uniqFromListOfList<T>(
  lists: ReadonlyArray<ReadonlyArray<T | null | undefined>>,
): T[] {
  return [...new Set(lists.flat().filter(Boolean))] as T[];
}
