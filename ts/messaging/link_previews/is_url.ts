const LONGEST_URL = 2083;
const ADDRESS =
  /^(?:https?|ftp):\/\/(?:[^\s/?#@]+@)?(?<host>[^\s/?#@:]+)(?::\d{2,5})?(?:[/?#]\S*)?$/i;
const LABEL = /^[a-z\d\u00a1-\uffff]+(?:-[a-z\d\u00a1-\uffff]+)*$/i;
const LAST_LABEL = /^[a-z\u00a1-\uffff]{2,}$/i;

/** Returns true if the text is one web address and nothing else. */
export function isURL(text: string): boolean {
  const host = text.length < LONGEST_URL && ADDRESS.exec(text)?.groups?.host;
  if (!host) return false;
  const labels = host.split('.');
  if (labels.every(label => /^\d+$/.test(label))) return isMachineAddress(labels.map(Number));
  const isName = labels.length > 1 && labels.every(label => LABEL.test(label));
  return host.toLowerCase() === 'localhost' || (isName && LAST_LABEL.test(labels.at(-1)!));
}

/**
 * Returns true for the IP address of a single machine. Returns false for multicast and broadcast addresses.
 */
function isMachineAddress(numbers: number[]): boolean {
  const [first, , , last] = numbers;
  const isInRange = numbers.length === 4 && numbers.every(number => number <= 255);
  return isInRange && first >= 1 && first <= 223 && last <= 254;
}
