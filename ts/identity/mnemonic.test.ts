/*
 * Checks the encoding of seeds as words with one fixed pair of seed and words, with round trips
 * and with damaged passwords. The failing cases for decoding change the same valid words in one
 * place, so the error class shows which check of the decoder stopped them.
 */
import { expect, test } from 'vitest';
import {
  generateMnemonic,
  InvalidWordsError,
  MnemonicError,
  mnDecode,
  mnEncode,
  NotEnoughWordsError,
  TooManyWordsError,
  VerificationError,
} from './mnemonic';

const SEED = '00112233445566778899aabbccddeeff';
const WORDS =
  'python costume hamburger heels amnesty lukewarm antics value picked roped sowed southern amnesty';

test('converts a seed to the same words as older versions did, and the words back to the seed', async () => {
  expect(mnEncode(SEED)).toBe(WORDS);
  expect(mnDecode(WORDS)).toBe(SEED);
  // Keeps three letters of each word and adds an x, so python becomes pytx. Decoding still
  // succeeds because it compares only these prefixes.
  expect(mnDecode(WORDS.replace(/(\w{3})\w*/g, '$1x'))).toBe(SEED);
  const allOnes = 'ff'.repeat(16);
  expect(mnDecode(mnEncode(allOnes))).toBe(allOnes);

  const words = await generateMnemonic();
  expect(mnEncode(mnDecode(words))).toBe(words);
  expect(await generateMnemonic()).not.toBe(words);
});

// The decoder checks the number of words first, then looks up each data word, then compares the
// checksum. An empty text splits into one empty word, so it counts as too few.
test.each([
  ['too few words', WORDS.replace('python ', ''), NotEnoughWordsError],
  ['no words', '', NotEnoughWordsError],
  ['too many words', `${WORDS} amnesty`, TooManyWordsError],
  ['a word of no list', WORDS.replace('python', 'qqq'), InvalidWordsError],
  ['another word of the list', WORDS.replace('python', 'abbey'), VerificationError],
  ['another checksum word', WORDS.replace(/amnesty$/, 'abbey'), VerificationError],
])('throws a specific error for %s', (_what, words, errorClass) => {
  expect(() => mnDecode(words)).toThrow(errorClass);
});

test('rejects seeds whose length is not a multiple of four bytes', () => {
  // The message counts hex digits, not bytes: 12 digits are one full group of 8 and a rest of 4.
  expect(() => mnEncode(SEED.slice(0, 12))).toThrow(new MnemonicError('Invalid input length: 4'));
});
