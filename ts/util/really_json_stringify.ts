const NO_JSON_FORM = '[object Undefined]';

/** For log lines: a value that has no JSON form gives a fixed text instead of an exception. */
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
