const UNITS = ['B', 'kB', 'MB', 'GB', 'TB'];

/** Returns the size in decimal units, such as "2.35 MB". */
export function formatFileSize(bytes: number): string {
  let size = bytes;
  let unit = 0;
  // Sizes that would be rounded to 1000 use the next unit.
  while (size >= 999.995 && unit < UNITS.length - 1) {
    size /= 1000;
    unit++;
  }
  return `${Number(size.toFixed(2))} ${UNITS[unit]}`;
}
