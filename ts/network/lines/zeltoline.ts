/** A line is a number of 11 digits. Those that begin with 28 are elite lines. */
const ZELTOLINE = /^(09|28)[0-9]{9}$/;

/** Blanks, dashes, dots, brackets and marks that can't be seen, as in text that was copied. */
const SEPARATORS = /[\s\p{Dash}\p{Cf}.()[\]]/gu;

/** The line in what somebody has typed or pasted; null when that is no line. */
export function parseZeltoline(text?: string | null): string | null {
  const digits = text?.replace(SEPARATORS, '') ?? '';
  return ZELTOLINE.test(digits) ? digits : null;
}

export function prettyZeltoline(line: string): string {
  return line.length === 11 ? line.replace(/^(..)(...)(...)/, '$1 $2 $3 ') : line;
}
