export type EmojiSizeClass = 'jumbo' | 'large' | 'medium' | 'small';

/** Messages that consist of a few emoji show them larger. */
export function getEmojiSizeClass(text?: string): EmojiSizeClass {
  if (!text || text.replace(/\p{Emoji_Presentation}/gu, '').trim()) return 'small';
  const count = text.match(/\p{Emoji_Presentation}/gu)?.length ?? 0;
  if (count > 6) return 'small';
  if (count > 4) return 'medium';
  return count > 2 ? 'large' : 'jumbo';
}
