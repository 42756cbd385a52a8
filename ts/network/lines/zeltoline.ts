/** A Zeltoline has 11 digits. Elite Zeltolines begin with 28. */
const ZELTOLINE = /^(09|28)[0-9]{9}$/;

/** Blanks, dashes, dots, brackets and invisible characters, as in copied text. */
const SEPARATORS = /[\s\p{Dash}\p{Cf}.()[\]]/gu;

/** Returns the 11 digits of a typed or pasted Zeltoline, or null if the text is no Zeltoline. */
export function parseZeltoline(text?: string | null): string | null {
  const digits = text?.replace(SEPARATORS, '') ?? '';
  return ZELTOLINE.test(digits) ? digits : null;
}

export function prettyZeltoline(line: string): string {
  return line.length === 11 ? line.replace(/^(..)(...)(...)/, '$1 $2 $3 ') : line;
}
