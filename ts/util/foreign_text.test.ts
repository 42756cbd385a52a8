/*
 * Checks the cleaning of names and the recognition of emojis with tables of examples, including
 * values that are not strings.
 */
import { expect, test } from 'vitest';
import { cleanForeignName, isEmoji } from './foreign_text';

test('cleanForeignName removes characters that reverse, hide or stretch a name', () => {
  const cleaned = {
    ' Ada \u200B': 'Ada',
    'nimdA\u202E': 'nimdA',
    '\u2800\u3164\u00AD': '',
    ['x'.repeat(100_000)]: 'x'.repeat(96),
    [`Zoe${'\u0308'.repeat(40)}`]: `Zoe${'\u0308'.repeat(6)}`,
    // Arabic and Persian names need this invisible mark.
    'علی\u200Cرضا': 'علی\u200Cرضا',
  };
  // The keys are the raw names and the values the expected results.
  expect(Object.keys(cleaned).map(cleanForeignName)).toEqual(Object.values(cleaned));
  expect([2027, null, {}].map(cleanForeignName)).toEqual(['', '', '']);
});

test('isEmoji accepts a single emoji, also one that is newer than this version', () => {
  const emojis = ['👍', '👍🏾', '❤', '❤️', '🇳🇬', '#️⃣', '👩🏽‍❤️‍💋‍👨🏿', '🏴󠁧󠁢󠁥󠁮󠁧󠁿', '\u{1FAEF}'];
  // Filtering for failures makes the test's output show which emojis were wrong.
  expect(emojis.filter(emoji => !isEmoji(emoji))).toEqual([]);
  // The accents still form one character with the emoji, but 4 + 40 * 2 = 84 bytes exceed the
  // limit of 64.
  const others = ['', 'a', '1', '👍👍', '👍 yes', `👍${'\u0301'.repeat(40)}`, 5];
  expect(others.filter(isEmoji)).toEqual([]);
});
