/** Keeps both ends of a text that is longer than what would remain of it. */
export function collapseString(
  text: string,
  leading = 6,
  trailing = 4,
  hasSpaces = false,
  separator = '…',
): string {
  const limit = leading + trailing + 1 + (hasSpaces ? 2 : 0);
  if (text.length <= limit) return text;
  const middle = hasSpaces ? ` ${separator} ` : separator;
  return text.slice(0, leading) + middle + text.slice(text.length - trailing);
}

export function uniqFromListOfList<T>(
  lists: ReadonlyArray<ReadonlyArray<T | null | undefined>>,
): T[] {
  return [...new Set(lists.flat().filter(Boolean))] as T[];
}
