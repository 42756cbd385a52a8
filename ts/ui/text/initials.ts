const WORD = /[\p{L}\p{N}]+/u;

/** Returns one or two initials. For an account id, returns the first character after its prefix. */
export function getInitials(name?: string): string | undefined {
  if (!name) return undefined;
  if (name.length > 2 && name.startsWith('05')) return name[2].toLocaleUpperCase();
  const parts = name.split(/[-\s]/);
  const letters =
    parts.length > 1
      ? parts.slice(0, 2).map(part => /^[\p{L}\p{N}]/u.exec(part)?.[0] ?? '')
      : [...(WORD.exec(name)?.[0] ?? takeFirst(name, 1))];
  // Some letters become two as capitals, such as "ß".
  return takeFirst(takeFirst(letters, 2).toLocaleUpperCase(), 2);
}

/** Takes whole characters. `slice` on the text could cut an emoji in two. */
function takeFirst(characters: Iterable<string>, count: number): string {
  return [...characters].slice(0, count).join('');
}
