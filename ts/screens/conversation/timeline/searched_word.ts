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
  // of several words, look for the longest one
  const [word] = words.toSorted((one, other) => other.length - one.length);
  if (!word) return undefined;
  const texts = document.createTreeWalker(message, NodeFilter.SHOW_TEXT);
  const beginning = new RegExp(`(?<![\\p{L}\\p{N}])${word}`, 'u');
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const index = toSearchableString(text.data).search(beginning);
    if (index < 0) continue;
    const range = document.createRange();
    // the searchable text has no combining accents, so the range can be a few characters off
    range.setStart(text, index);
    range.setEnd(text, Math.min(index + word.length, text.length));
    return range.getBoundingClientRect();
  }
  return undefined;
}
