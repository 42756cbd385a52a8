/** Letters that have no form with a separate accent: those with hooks in Hausa, and the Vietnamese "đ". */
const PLAIN: Readonly<Record<string, string>> = { ɓ: 'b', ɗ: 'd', đ: 'd', ƙ: 'k', ƴ: 'y' };

/** Returns the text in lower case without accents, so that "eric" finds "Éric". */
export function toSearchableString(text?: string | null): string {
  return (text ?? '')
    .toLocaleLowerCase('en-US')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[ɓɗđƙƴ]/g, letter => PLAIN[letter]);
}
