/**
 * The search index ignores the accents of Latin letters, except for hooks, as in Hausa, and letters with two
 * accents, as in Vietnamese. It keeps the accents of all other scripts.
 */
import { toSearchableString } from '../../../util/searchable_string';

/**
 * For each plain letter, its accented forms that are different letters in the index. A search for the plain
 * letter has to look for them, too.
 */
const KEPT: Readonly<Record<string, string>> = {
  a: 'ấầẩẫậắằẳẵặ',
  b: 'ɓ',
  d: 'ɗđ',
  e: 'ếềểễệ',
  k: 'ƙ',
  o: 'ốồổỗộớờởỡợ',
  u: 'ứừửữự',
  y: 'ƴ',
  α: 'ά',
  ε: 'έ',
  η: 'ή',
  ι: 'ίϊΐ',
  ο: 'ό',
  υ: 'ύϋΰ',
  ω: 'ώ',
  е: 'ё',
  ا: 'أإآٱ',
  ه: 'ة',
  و: 'ؤ',
  ي: 'ئى',
};

/** Longer texts are only searched for as they were typed, because each letter takes time. */
const LONGEST_TEXT = 60;
/** How many spellings to look for. Hardly any text has more. */
const MOST_SPELLINGS = 20;

/**
 * Returns the spellings to search for: for "kasa" also "ƙasa", if the index has words that begin so.
 * `isInIndex` returns true if the index has words that begin like its argument.
 */
export function findSpellings(text: string, isInIndex: (beginning: string) => boolean): string[] {
  if (text.length > LONGEST_TEXT) return [text];
  let spellings = [''];
  for (const typed of text.normalize('NFC')) {
    const letter = toSearchableString(typed);
    const kept = [...(KEPT[letter] ?? '')];
    const others = spellings.flatMap(start => kept.map(one => start + one)).filter(isInIndex);
    const plain = kept.length > 0 ? letter : typed;
    spellings = [...spellings.map(start => start + plain), ...others].slice(0, MOST_SPELLINGS);
  }
  return spellings;
}
