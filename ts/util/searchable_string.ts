/** Letters whose hook, stroke or dots `normalize` does not separate, in Hausa, Vietnamese and Arabic. */
const PLAIN: Readonly<Record<string, string>> = {
  ɓ: 'b',
  ɗ: 'd',
  đ: 'd',
  ƙ: 'k',
  ƴ: 'y',
  ٱ: 'ا',
  ة: 'ه',
  ى: 'ي',
};

/** Returns the text in lower case without accents, so that "eric" finds "Éric", and "احمد" finds "أحمد". */
export function toSearchableString(text?: string | null): string {
  return (text ?? '')
    .toLocaleLowerCase('en-US')
    .normalize('NFD')
    .replace(/[\u0300-\u036f\u064b-\u0655]/g, '')
    .replace(/[ɓɗđƙƴٱةى]/g, letter => PLAIN[letter]);
}
