/*
 * Tests the emoji data, search, stored preferences and size classes against the real data set. The
 * setup runs once, and its order matters: loading the data reads the language and connects the
 * picker's store to the preferences. The tests share that state, and one of them changes it.
 */
import data from '@emoji-mart/data/sets/15/native.json';
import { FrequentlyUsed } from 'emoji-mart';
import { beforeAll, expect, test } from 'vitest';
import { setupI18n } from '../../localization/i18n';
import {
  type EmojiChoices,
  EmojiSkinTone,
  getEmojiSkinTonePreferenceIndex,
  keepEmojiChoices,
} from './choices';
import { initialiseEmojiData, nativeEmojiData } from './emoji_data';
import { getEmojiSizeClass } from './emoji_size';
import { searchSync } from './search_emoji';

const saved: EmojiChoices[] = [];

beforeAll(async () => {
  keepEmojiChoices({ skin: 3, frequently: { heart: 4 } }, choices => saved.push(choices));
  await setupI18n({ crowdinLocale: 'en' });
  await initialiseEmojiData(data);
});

test('finds only emoji that match every word of the search, the best match first', () => {
  const search = (query: string) => searchSync(query, { maxResults: 3 }).map(({ id }) => id);
  expect(search('smile')[0]).toBe('smile');
  // The hyphen becomes a space, so both "thumbs" and "up" have to match.
  expect(search('thumbs-up')).toEqual(['+1']);
  expect(search('heart heart')).toEqual(search('heart'));
  expect(search('heart nowhere')).toEqual([]);
  // A blank query leaves no words, which gives no results instead of the whole list.
  expect(search(' ')).toEqual([]);
});

test('finds emoji in every skin tone, and flags even if the computer has no font for them', () => {
  expect(nativeEmojiData?.ids['👍🏽']).toBe('+1');
  expect(nativeEmojiData?.ariaLabels['👍🏽']).toBe('Thumbs Up');
  expect(searchSync('flag-ng')).toHaveLength(1);
});

test('reads the skin tone and the frequent emoji from the stored preferences, and saves changes', () => {
  expect(getEmojiSkinTonePreferenceIndex()).toBe(EmojiSkinTone.MediumLight);
  FrequentlyUsed.add({ id: 'heart' });
  // One more use raises the stored count from 4 to 5.
  expect(saved.at(-1)).toEqual({ skin: 3, last: 'heart', frequently: { heart: 5 } });
});

// Spaces don't count, but any other character, such as the "a", makes the emoji small. Up to 2
// emoji are jumbo, up to 4 large and up to 6 medium.
test.each([
  [' 😈 ', 'jumbo'],
  ['😈 😈 😈', 'large'],
  ['😈😈😈😈😈', 'medium'],
  ['😈😈😈😈😈😈😈', 'small'],
  ['😈a', 'small'],
  ['', 'small'],
])('shows the emoji in "%s" in this size: %s', (text, size) => {
  expect(getEmojiSizeClass(text)).toBe(size);
});
