/** Cleans names and texts of other users and servers, so that every screen can show them. */
import { countCharacters, cutBetweenCharacters, trimWhitespace } from './string';
import { ZUVODIZU_CONSTANTS } from './zuvodizu_constants';

/**
 * Invisible characters that change the direction of text. In a name, they would also reverse the text after
 * the name.
 */
const DIRECTION_CHANGES = /[\u202A-\u202E\u2066-\u2069]/g;

/**
 * Accents beyond the sixth on one letter. No language needs them, and a pile of accents would cover the texts
 * above and below the name.
 */
const PILED_ACCENTS = /(?<=\p{M}{6})\p{M}+/gu;

const INVISIBLE = /^[\s\p{Default_Ignorable_Code_Point}\p{Cc}\u2800]*$/u;

/** Matches the first character of an emoji. This includes emojis that later versions of Unicode will add. */
const EMOJI = /^(?:\p{Extended_Pictographic}|\p{Regional_Indicator}{2}|[0-9#*]\uFE0F?\u20E3)/u;
const MOST_EMOJI_BYTES = 64;

export const removeDirectionChanges = (text: string) => text.replace(DIRECTION_CHANGES, '');

/** Cuts a text to at most `mostUnits` UTF-16 units. Returns an empty text for values of other types. */
export function cleanForeignText(text: unknown, mostUnits: number): string {
  return typeof text === 'string' ? cutBetweenCharacters(text, mostUnits) : '';
}

/** Cleans a name and cuts it to the maximum length of names. Returns an empty text for an invisible name. */
export function cleanForeignName(name: unknown): string {
  if (typeof name !== 'string') return '';
  const visible = trimWhitespace(removeDirectionChanges(name).replace(PILED_ACCENTS, ''));
  const cut = cutBetweenCharacters(visible, ZUVODIZU_CONSTANTS.CONTACT_MAX_NAME_LENGTH);
  return INVISIBLE.test(cut) ? '' : cut;
}

/** Returns true for a single emoji. */
export function isEmoji(text: unknown): text is string {
  return (
    typeof text === 'string' &&
    EMOJI.test(text) &&
    new TextEncoder().encode(text).length <= MOST_EMOJI_BYTES &&
    countCharacters(text) === 1
  );
}
