/** A line is a number of 11 digits. Those that begin with 28 are elite lines. */
const ZELTOLINE = /^(09|28)[0-9]{9}$/;

/** What somebody has typed, with any blanks, dots and dashes; null when that is no line. */
export function parseZeltoline(text?: string | null): string | null {
  const typed = text?.trim() ?? '';
  if (/[^0-9 .-]/.test(typed)) return null;
  const digits = typed.replace(/\D/g, '');
  return ZELTOLINE.test(digits) ? digits : null;
}

export function prettyZeltoline(line: string): string {
  return line.length === 11 ? line.replace(/^(..)(...)(...)/, '$1 $2 $3 ') : line;
}
