/**
 * Converts amounts. The wallet counts in whole kobo; users, the account service and the chain use other
 * formats.
 */

const MINUS = '\u2212';

/**
 * Parses an amount that the user has typed, such as "1,500.50". Returns null if it is invalid. Rejects
 * "1500,50": ignoring its comma would make the amount a hundred times as large.
 */
export function parseKobo(typed: string): number | null {
  const text = typed.trim();
  if (text.includes(',') && !/^\d{1,3}(,\d{3})+(\.|$)/.test(text)) return null;
  const amount = /^(\d+)(?:\.(\d\d?))?$/.exec(text.replaceAll(',', ''));
  if (!amount) return null;
  const kobo = Number(amount[1] + (amount[2] ?? '').padEnd(2, '0'));
  return Number.isSafeInteger(kobo) ? kobo : null;
}

/** Parses an amount in an answer of the account service. Returns null if it is missing or invalid. */
export function koboOf(value: unknown): number | null {
  const amount = /^(-?)(\d+)(?:\.(\d*))?$/.exec(String(value ?? '').trim());
  if (!amount) return null;
  const [, minus, naira, fraction = ''] = amount;
  const kobo = Number(naira + fraction.slice(0, 2).padEnd(2, '0'));
  return minus && kobo ? -kobo : kobo;
}

export function formatNaira(kobo: number): string {
  const [naira, fraction] = amountText(Math.abs(kobo)).split('.');
  const grouped = naira.replace(/\B(?=(\d{3})+$)/g, ',');
  return `${kobo < 0 ? MINUS : ''}₦${grouped}.${fraction}`;
}

/** Formats an amount for requests to the account service, such as "1500.50". */
export function amountText(kobo: number): string {
  return `${Math.floor(kobo / 100)}.${String(kobo % 100).padStart(2, '0')}`;
}

/** Converts kobo to units, the smallest amounts of the token on the chain. */
export function koboToUnits(kobo: number, decimals: number): bigint {
  return shift(BigInt(kobo), decimals - 2);
}

export function unitsToKobo(units: bigint, decimals: number): number {
  return Number(shift(units, 2 - decimals));
}

/** Multiplies the value by ten to the power of `digits`, and rounds down. */
function shift(value: bigint, digits: number): bigint {
  const factor = 10n ** BigInt(Math.abs(digits));
  return digits < 0 ? value / factor : value * factor;
}

/**
 * Parses a time, given in seconds, in milliseconds or as a date text. Returns it in milliseconds, or
 * `fallback` if the value is no valid date.
 */
export function timeOf(value: unknown, fallback: number): number {
  const text = String(value ?? '').trim();
  if (!text) return fallback;
  const number = Number(text);
  const milliseconds = number < 1e12 ? number * 1000 : number;
  return new Date(Number.isNaN(number) ? text : milliseconds).getTime() || fallback;
}
