/**
 * The recovery password encodes our seed as words: three words for four bytes. The last word repeats one of
 * the others as a checksum. People keep these words for years, so the encoding and the list must never
 * change.
 */
import english from '../../assets/mnemonic_languages/english.json';
import { log } from '../util/logger';
import { toHex } from '../util/string';
import { getSodiumRenderer } from '.';

const SEED_BYTES = 16;
const WORDS_IN_PASSWORD = 13;
const DIGITS_IN_GROUP = 8;

/** The first three letters identify each word of the list, so the rest may be mistyped or missing. */
const PREFIX_LENGTH = 3;

const WORD_SETS: Record<string, string[]> = { english };
const DEFAULT_WORD_SET = 'english';

export class MnemonicError extends Error {}

export class NotEnoughWordsError extends MnemonicError {
  constructor(message = "You've entered too few words, please try again") {
    super(message);
  }
}

export class TooManyWordsError extends MnemonicError {
  constructor(message = "You've entered too many words, please try again") {
    super(message);
  }
}

export class InvalidWordsError extends MnemonicError {
  constructor(message = "You've entered a word that is not in the list, please try again") {
    super(message);
  }
}

export class VerificationError extends MnemonicError {
  constructor(message = 'Your private key could not be verified, please verify the checksum word') {
    super(message);
  }
}

// Take the errors' names from these properties, because bundling shortens the names of classes.
const errorClasses = {
  MnemonicError,
  NotEnoughWordsError,
  TooManyWordsError,
  InvalidWordsError,
  VerificationError,
};
for (const [name, errorClass] of Object.entries(errorClasses)) {
  errorClass.prototype.name = name;
}

export async function generateMnemonic(): Promise<string> {
  const sodium = await getSodiumRenderer();
  return mnEncode(toHex(sodium.randombytes_buf(SEED_BYTES)));
}

/** Encodes a seed as words. `seed` is in hex, and its length must be a multiple of four bytes. */
export function mnEncode(seed: string, wordSet = DEFAULT_WORD_SET): string {
  const list = getWords(wordSet);
  const n = list.length;
  const words: string[] = [];
  for (let start = 0; start < seed.length; start += DIGITS_IN_GROUP) {
    const group = seed.slice(start, start + DIGITS_IN_GROUP);
    if (group.length < DIGITS_IN_GROUP) {
      throw new MnemonicError(`Invalid input length: ${group.length}`);
    }
    const x = Number.parseInt(reverseBytes(group), 16);
    const first = x % n;
    const second = (Math.floor(x / n) + first) % n;
    const third = (Math.floor(x / n ** 2) + second) % n;
    words.push(list[first], list[second], list[third]);
  }
  return [...words, words[getChecksumIndex(words)]].join(' ');
}

/** Returns the seed in hex. The words must be separated by single spaces. */
export function mnDecode(text: string, wordSet = DEFAULT_WORD_SET): string {
  const words = text.split(' ');
  if (words.length < WORDS_IN_PASSWORD) {
    if (words.length === WORDS_IN_PASSWORD - 1) {
      log.error(
        'mnDecode(): You seem to be missing the last word in your private key, please try again',
      );
    }
    throw new NotEnoughWordsError();
  }
  if (words.length > WORDS_IN_PASSWORD) throw new TooManyWordsError();
  const dataWords = words.slice(0, -1);
  const prefixes = getWords(wordSet).map(getPrefix);
  const indexes = dataWords.map(word => findWord(prefixes, word));
  let seed = '';
  for (let i = 0; i < indexes.length; i += 3) {
    seed += decodeGroup(indexes.slice(i, i + 3), prefixes.length);
  }
  const expected = dataWords[getChecksumIndex(dataWords)];
  if (getPrefix(expected) !== getPrefix(words[words.length - 1])) throw new VerificationError();
  return seed;
}

export function get_languages(): string[] {
  return Object.keys(WORD_SETS);
}

function decodeGroup([first, second, third]: number[], n: number): string {
  const x = first + n * ((n - first + second) % n) + n ** 2 * ((n - second + third) % n);
  // Three words can stand for a number that is too large for four bytes. Drop its extra digit.
  return reverseBytes(x.toString(16).padStart(DIGITS_IN_GROUP, '0').slice(-DIGITS_IN_GROUP));
}

function getWords(wordSet: string): string[] {
  const words = Object.hasOwn(WORD_SETS, wordSet) && WORD_SETS[wordSet];
  if (!words) throw new MnemonicError(`Unknown word set: ${wordSet}`);
  return words;
}

function findWord(prefixes: string[], word: string): number {
  const index = prefixes.indexOf(getPrefix(word));
  if (index < 0) throw new InvalidWordsError();
  return index;
}

function getPrefix(word: string): string {
  return word.slice(0, PREFIX_LENGTH);
}

function reverseBytes(hex: string): string {
  return hex.match(/../g)?.reverse().join('') ?? '';
}

function getChecksumIndex(words: string[]): number {
  return computeCrc32(words.map(getPrefix).join('')) % words.length;
}

function computeCrc32(text: string): number {
  let crc = ~0;
  for (const byte of new TextEncoder().encode(text)) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit++) {
      crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
    }
  }
  return ~crc >>> 0;
}
