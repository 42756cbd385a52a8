import once from 'lodash/once.js';
import { initialiseEmojiData } from './emoji_data';

/** Loads the emoji data on first use, since it has half a megabyte. */
export const loadEmojiData = once(async () => {
  const { default: data } = await import('@emoji-mart/data/sets/15/native.json');
  await initialiseEmojiData(data);
});
