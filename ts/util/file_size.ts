const UNITS = ['B', 'kB', 'MB', 'GB', 'TB'];

/** In units of a thousand: "2.35 MB". */
export function formatFileSize(bytes: number): string {
  let size = bytes;
  let unit = 0;
  // what would round up to a thousand is one of the next unit
  while (size >= 999.995 && unit < UNITS.length - 1) {
    size /= 1000;
    unit++;
  }
  return `${Number(size.toFixed(2))} ${UNITS[unit]}`;
}
