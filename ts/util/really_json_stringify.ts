const NO_JSON_FORM = '[object Undefined]';

/** Returns a fixed text instead of throwing if a value cannot be converted to JSON. */
export function reallyJsonStringify(
  value: unknown,
  replacer?: (this: unknown, key: string, value: unknown) => unknown,
): string {
  try {
    return JSON.stringify(value, replacer) ?? NO_JSON_FORM;
  } catch {
    return NO_JSON_FORM;
  }
}
