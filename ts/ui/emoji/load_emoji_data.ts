import once from 'lodash/once.js';
import { initialiseEmojiData } from './emoji_data';

/** Half a megabyte, so whoever needs it first asks for it. */
export const loadEmojiData = once(async () => {
  const { default: data } = await import('@emoji-mart/data/sets/15/native.json');
  await initialiseEmojiData(data);
});
