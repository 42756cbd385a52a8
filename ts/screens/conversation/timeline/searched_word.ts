import type { InboxState } from '../../../store/store';
import { toSearchableString } from '../../../util/searchable_string';

/**
 * Returns the position of the searched word in a message. Returns undefined if the message is not a search
 * result or doesn't contain the word.
 */
export function findSearchedWord(
  { search }: InboxState,
  messageId: string,
  message: HTMLElement,
): DOMRect | undefined {
  if (!search.searchResultMessages.some(({ id }) => id === messageId)) return undefined;
  const words = toSearchableString(search.query).match(/[\p{L}\p{N}]+/gu) ?? [];
  // If the user has searched for several words, look for the longest one.
  const [word] = words.toSorted((one, other) => other.length - one.length);
  if (!word) return undefined;
  const texts = document.createTreeWalker(message, NodeFilter.SHOW_TEXT);
  const beginning = new RegExp(`(?<![\\p{L}\\p{N}])${word}`, 'u');
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const index = toSearchableString(text.data).search(beginning);
    if (index < 0) continue;
    const range = document.createRange();
    range.setStart(text, findPlace(text.data, index));
    range.setEnd(text, findPlace(text.data, index + word.length));
    return range.getBoundingClientRect();
  }
  return undefined;
}

/**
 * Converts an index in the result of `toSearchableString(text)` to an index in `text`. The two can have
 * different lengths, for example in Arabic.
 */
function findPlace(text: string, searchableIndex: number): number {
  let place = 0;
  let searchableLength = 0;
  for (const character of text) {
    searchableLength += toSearchableString(character).length;
    if (searchableLength > searchableIndex) break;
    place += character.length;
  }
  return place;
}
