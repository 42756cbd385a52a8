import type { InboxState } from '../../../store/store';
import { toSearchableString } from '../../../util/searchable_string';

/** Returns where a message that a search has found contains the searched words, or undefined if nothing was searched. */
export function findSearchedWord(
  { search }: InboxState,
  messageId: string,
  message: HTMLElement,
): DOMRect | undefined {
  if (!search.searchResultMessages.some(({ id }) => id === messageId)) return undefined;
  const words = toSearchableString(search.query).match(/[\p{L}\p{N}]+/gu) ?? [];
  // of several words the longest one says most
  const [word] = words.toSorted((one, other) => other.length - one.length);
  if (!word) return undefined;
  const texts = document.createTreeWalker(message, NodeFilter.SHOW_TEXT);
  const beginning = new RegExp(`(?<![\\p{L}\\p{N}])${word}`, 'u');
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const index = toSearchableString(text.data).search(beginning);
    if (index < 0) continue;
    const range = document.createRange();
    // accents that count as letters of their own are missing in the searchable text
    range.setStart(text, index);
    range.setEnd(text, Math.min(index + word.length, text.length));
    return range.getBoundingClientRect();
  }
  return undefined;
}
