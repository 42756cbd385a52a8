/** Lower case without accents, so that "Éric" is found by "eric". */
export function toSearchableString(text?: string | null): string {
  return (text ?? '')
    .toLocaleLowerCase('en-US')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '');
}
