/** Returns the text in lower case without accents, so that "eric" finds "Éric". */
export function toSearchableString(text?: string | null): string {
  return (text ?? '')
    .toLocaleLowerCase('en-US')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '');
}
