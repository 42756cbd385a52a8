/** Letters of Hausa and Vietnamese whose hook or stroke `normalize` does not separate. */
const PLAIN: Readonly<Record<string, string>> = { ɓ: 'b', ɗ: 'd', đ: 'd', ƙ: 'k', ƴ: 'y' };

/** Returns the text in lower case without accents, so that "eric" finds "Éric". */
export function toSearchableString(text?: string | null): string {
  return (text ?? '')
    .toLocaleLowerCase('en-US')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[ɓɗđƙƴ]/g, letter => PLAIN[letter]);
}
