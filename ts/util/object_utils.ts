/** `Object.entries` that keeps the type of the keys. */
export function objectEntries<T extends object>(record: T): Array<[keyof T, T[keyof T]]> {
  return Object.entries(record) as Array<[keyof T, T[keyof T]]>;
}

/** A copy in which members without a value are missing. */
export function omitUndefined<T extends object>(record: T): T {
  return Object.fromEntries(objectEntries(record).filter(([, value]) => value !== undefined)) as T;
}

export function uniqFromListOfList<T>(
  lists: ReadonlyArray<ReadonlyArray<T | null | undefined>>,
): T[] {
  return [...new Set(lists.flat().filter(Boolean))] as T[];
}
