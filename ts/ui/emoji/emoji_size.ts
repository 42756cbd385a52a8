export type EmojiSizeClass = 'jumbo' | 'large' | 'medium' | 'small';

/** Returns the size for the emoji in a message. It is larger if the message consists of only a few emoji. */
export function getEmojiSizeClass(text?: string): EmojiSizeClass {
  if (!text || text.replace(/\p{Emoji_Presentation}/gu, '').trim()) return 'small';
  const count = text.match(/\p{Emoji_Presentation}/gu)?.length ?? 0;
  if (count > 6) return 'small';
  if (count > 4) return 'medium';
  return count > 2 ? 'large' : 'jumbo';
}
