/*
 * Tests the lexicon from single words up to whole messages, including the choice between
 * overlapping matches and the length limits.
 */
import { expect, test } from 'vitest';
import { feelingOf, moodOf, scanFeelings } from './scan';
import { effectFor } from './vibe';

test('recognises the feeling of a word in all its forms', () => {
  // "his" stays unknown because its stem "hi" is shorter than three letters. "constructor" does
  // because the words are in a Map, which finds no inherited names.
  const expected = {
    loveeee: '❤️',
    "'love'": '❤️',
    hahahaha: '😂',
    dreams: '✨',
    abeg: '🙏',
    // Three or more equal letters count as one, so this is "god".
    goood: '🙏',
    good: '😊',
    Mad: '😠',
    surprise: '🎁',
    sick: '🤒',
    partying: '🎉',
    wishes: '✨',
    his: undefined,
    table: undefined,
    constructor: undefined,
    "''": undefined,
  };
  const found = Object.keys(expected).map(word => [word, feelingOf(word)?.emoji]);
  expect(Object.fromEntries(found)).toEqual(expected);
});

// "'miss" begins at index 0, so it beats a phrase that starts after the apostrophe. An underscore
// is part of the word, which hides "_happy". In "glove you", no phrase may start after the "g".
test.each([
  ['I love you, haha 🎉 no wahala', ['I love you', 'haha', '🎉', 'no wahala']],
  // An apostrophe at the edge of a single word belongs to the result, one at the edge of a phrase doesn't.
  ["'miss  you' _happy HAPPY☀️", ["'miss", 'HAPPY', '☀️']],
  ["'So Sorry\nfor your loss'", ['So Sorry', "loss'"]],
  ['glove you', []],
])('finds feelings in %j', (text, expected) => {
  expect(scanFeelings(text).map(({ start, end }) => text.slice(start, end))).toEqual(expected);
});

test('finds no feelings in long texts', () => {
  // Exactly 4000 characters are still searched, 4001 are not.
  const text = '🎉'.padEnd(4000);
  expect([text, `${text} `].map(one => scanFeelings(one).length)).toEqual([1, 0]);
});

test('moodOf returns the most frequent feeling, or the first of several equally frequent ones', () => {
  // The second text has one hit for each feeling, so the earlier one wins. The emoji in the third
  // breaks the tie.
  const texts = ['so happy, great day', 'sad but happy', 'sad but happy 😊', 'meeting at 3'];
  expect(texts.map(moodOf)).toEqual(['Joy', 'Sad', 'Joy', undefined]);
});

// A lone heart counts only if it is the whole trimmed message. The last text has 14 + 387 = 401
// characters, one over the limit.
test.each([
  ['confetti', ['Congrats on the new job', 'merry  CHRISTMAS', 'x🍾']],
  ['hearts', ['I love you', 'luv u', ' \u2764 ', '\u2764\uFE0F', '💞']],
  [undefined, ['', 'lunch?', '\u2764 you', `happy birthday${'!'.repeat(387)}`]],
])('returns the animation %s for these messages', (effect, texts) => {
  expect(texts.map(effectFor)).toEqual(texts.map(() => effect));
});
