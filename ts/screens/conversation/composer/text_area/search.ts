/** What somebody looks for who has typed an at sign or a colon. */

import { nativeEmojiData } from '../../../../ui/emoji/emoji_data';
import { searchSync } from '../../../../ui/emoji/search_emoji';
import { getEmojiSkinTonePreferenceIndex } from '../../../../ui/emoji/skin_tone';
import { ZUVODIZU_CONSTANTS } from '../../../../util/zuvodizu_constants';
import type { Member } from './members';

export const PREFIX = { USER: '@', EMOJI: ':' } as const;

export interface Search {
  prefix: (typeof PREFIX)[keyof typeof PREFIX];
  /** between the prefix and the caret */
  content: string;
}

export interface SearchResult {
  /** of the account, or the emoji itself */
  id: string;
  display: string;
}

const MOST_EMOJI = 10;

export function findSearch(textBeforeCaret: string): Search | null {
  const near = textBeforeCaret.slice(-ZUVODIZU_CONSTANTS.CONTACT_MAX_NAME_LENGTH);
  for (const prefix of [PREFIX.USER, PREFIX.EMOJI]) {
    const start = near.lastIndexOf(prefix);
    const content = near.slice(start + 1);
    if (start < 0 || /[ \n]/.test(content)) continue;
    const isLink = prefix === PREFIX.EMOJI && /https?$/.test(near.slice(0, start));
    return isLink ? null : { prefix, content };
  }
  return null;
}

export function findResults({ prefix, content }: Search, members: Member[]): SearchResult[] {
  if (prefix === PREFIX.EMOJI) return searchEmojiForQuery(content, MOST_EMOJI);
  const wanted = content.toLowerCase();
  // "Ade" would be found in the middle of many an id
  return members.filter(
    ({ id, names }) => id.startsWith(wanted) || names.some(name => name.includes(wanted)),
  );
}

/** What is meant as an emoticon, such as ":p", comes first. */
function searchEmojiForQuery(query: string, maxResults: number): SearchResult[] {
  if (!query || !nativeEmojiData) return [];
  const found = [...searchSync(`:${query}`), ...searchSync(query)];
  const tone = getEmojiSkinTonePreferenceIndex();
  return [...new Set(found)].slice(0, maxResults).map(({ id, skins }) => ({
    id: (skins[tone] ?? skins[0]).native,
    display: `:${id}:`,
  }));
}
