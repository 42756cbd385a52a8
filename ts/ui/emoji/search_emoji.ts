import { log } from '../../util/logger';
import { type EmojiRecord, nativeEmojiData } from './emoji_data';

const USUAL_LIMIT = 90;

/**
 * Returns the emoji that match all words of the query, best matches first. Used for the suggestions that
 * appear when the user types a colon.
 */
export function searchSync(query: string, options?: { maxResults?: number }): EmojiRecord[] {
  if (!nativeEmojiData) {
    log.error('No native emoji data found');
    return [];
  }
  const words = query
    .toLowerCase()
    .replace(/(\w)-/, '$1 ')
    .split(/[\s|,]+/)
    .filter(Boolean);
  if (words.length === 0) return [];

  let found = Object.values(nativeEmojiData.emojis).map(emoji => ({ emoji, score: 0 }));
  for (const word of new Set(words)) {
    found = found.flatMap(({ emoji }) => {
      const position = emoji.search?.indexOf(`,${word}`) ?? -1;
      return position < 0 ? [] : [{ emoji, score: emoji.id === word ? 0 : position + 1 }];
    });
  }
  return found
    .sort((a, b) => a.score - b.score || a.emoji.id.localeCompare(b.emoji.id))
    .slice(0, options?.maxResults || USUAL_LIMIT)
    .map(({ emoji }) => emoji);
}
