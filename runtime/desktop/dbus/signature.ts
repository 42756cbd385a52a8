/**
 * Parses D-Bus signatures, which list the types of values. A simple type is one letter, "a…" is a list, "(…)"
 * is a record, and "{…}" is an entry of a table.
 */

export type Type =
  | { code: string }
  | { code: 'a'; item: Type }
  | { code: '('; fields: Type[] }
  | { code: '{'; fields: Type[] };

const parsed = new Map<string, Type[]>();

export function parseSignature(signature: string): Type[] {
  const known = parsed.get(signature);
  if (known) return known;
  const types = parseTypes([...signature]);
  parsed.set(signature, types);
  return types;
}

function parseTypes(letters: string[], end?: string): Type[] {
  const types: Type[] = [];
  while (letters.length > 0 && letters[0] !== end) types.push(parseType(letters));
  return types;
}

function parseType(letters: string[]): Type {
  const code = letters.shift();
  switch (code) {
    case 'a':
      return { code, item: parseType(letters) };
    case '(':
    case '{': {
      const end = code === '(' ? ')' : '}';
      const fields = parseTypes(letters, end);
      if (letters.shift() !== end) throw new Error(`A D-Bus signature lacks its "${end}"`);
      return { code, fields };
    }
    case undefined:
      throw new Error('A D-Bus signature ends too early');
    default:
      if (!'ybnqiuxtdsogvh'.includes(code)) throw new Error(`"${code}" is no D-Bus type`);
      return { code };
  }
}

/** Returns the alignment of a type: its values start at a multiple of this many bytes. */
export function getAlignment({ code }: Type): number {
  if ('yvg'.includes(code)) return 1;
  if ('nq'.includes(code)) return 2;
  return 'xtd({'.includes(code) ? 8 : 4;
}
