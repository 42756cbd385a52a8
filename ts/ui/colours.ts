/** Converts "#fa0" or "#ffaa00" to "255, 170, 0" for use in `rgba()`. Returns black for other lengths. */
export function hexColorToRGB(hexColor: string): string {
  const digits = hexColor.slice(1);
  const channels =
    digits.length === 3
      ? Array.from(digits, digit => digit + digit)
      : digits.length === 6
        ? [digits.slice(0, 2), digits.slice(2, 4), digits.slice(4)]
        : ['0', '0', '0'];
  return channels.map(channel => Number.parseInt(channel, 16)).join(', ');
}
