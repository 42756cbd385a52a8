/** Finds people for the text after "@", and emoji for the text after ":". */

import { getEmojiSkinTonePreferenceIndex } from '../../../../ui/emoji/choices';
import { nativeEmojiData } from '../../../../ui/emoji/emoji_data';
import { searchSync } from '../../../../ui/emoji/search_emoji';
import { toSearchableString } from '../../../../util/searchable_string';
import { ZUVODIZU_CONSTANTS } from '../../../../util/zuvodizu_constants';
import type { Member } from './members';

export const PREFIX = { USER: '@', EMOJI: ':' } as const;

export interface Search {
  prefix: (typeof PREFIX)[keyof typeof PREFIX];
  /** The text between the "@" or ":" and the caret. */
  content: string;
}

export interface SearchResult {
  /** The account id, or the emoji itself. */
  id: string;
  display: string;
}

const MOST_EMOJI = 10;
const SHORTEST_ID_SEARCH = 5;

/**
 * Matches a colon and the search text after it. Ignores times ("4:15"), addresses ("https://a.com:80") and
 * emoticons (":)", ":p", ":DD").
 */
const EMOJI_SEARCH = /(?<!\S):(?!(\p{Lu})\1+$)(\p{L}{2}[^\s:]*)$/u;

/**
 * Matches an "@" and the search text after it. Ignores an "@" inside a word, such as in "info@example.com".
 */
const USER_SEARCH = /(?<![\p{Script=Latin}\p{N}_.%+-])@([^@ \n]*)$/u;

export function findSearch(textBeforeCaret: string): Search | null {
  const near = textBeforeCaret.slice(-ZUVODIZU_CONSTANTS.CONTACT_MAX_NAME_LENGTH);
  const [, user] = USER_SEARCH.exec(near) ?? [];
  if (user !== undefined) return { prefix: PREFIX.USER, content: user };
  const [, , emoji] = EMOJI_SEARCH.exec(near) ?? [];
  return emoji === undefined ? null : { prefix: PREFIX.EMOJI, content: emoji };
}

export function findResults({ prefix, content }: Search, members: Member[]): SearchResult[] {
  if (prefix === PREFIX.EMOJI) return searchEmojiForQuery(content, MOST_EMOJI);
  const wanted = toSearchableString(content);
  // Search ids only for longer texts. All ids begin with the same digits, so "see you @05" would match every
  // id.
  const isId = wanted.length >= SHORTEST_ID_SEARCH;
  return members.filter(
    ({ id, names }) => (isId && id.startsWith(wanted)) || names.some(name => name.includes(wanted)),
  );
}

/** Returns the emoji that match the query, first those with a matching emoticon. */
function searchEmojiForQuery(query: string, maxResults: number): SearchResult[] {
  if (!query || !nativeEmojiData) return [];
  const found = [...searchSync(`:${query}`), ...searchSync(query)];
  const tone = getEmojiSkinTonePreferenceIndex();
  return [...new Set(found)].slice(0, maxResults).map(({ id, skins }) => ({
    id: (skins[tone] ?? skins[0]).native,
    display: `:${id}:`,
  }));
}
