/** Finds feelings in short texts by English and Pidgin words, phrases and emoji. */
import type { Feeling, FeelingMatch } from './feelings';
import { EMOJI, PHRASES, WORDS } from './tables';

export interface FeelingHit {
  start: number;
  /** The index after the last character. */
  end: number;
  f: FeelingMatch;
}

/** Longer texts are probably not chat, and are not searched. */
const MAX_LENGTH = 4000;
const MIN_STEM_LENGTH = 3;
const LAUGHTER = /^(haha|hehe|lmao)/;
const SUFFIXES = ['s', 'es', 'ing', 'ed', 'd', 'y'];

const words = new Map<string, FeelingMatch>(
  WORDS.flatMap(([feeling, emoji, list]) =>
    list.split(' ').map(word => [word, { emoji, feeling }] as const),
  ),
);
const emojiFeelings = new Map(
  EMOJI.flatMap(([feeling, list]) => [...list].map(emoji => [emoji, feeling] as const)),
);
/** Matches any phrase. Contains a capturing group for each entry of `PHRASES`. */
const ANY_PHRASE = new RegExp(
  String.raw`(?<![\p{L}\p{N}])(?:${PHRASES.map(([, , phrases]) => `(${phrases.join('|')})`)
    .join('|')
    .replaceAll(' ', String.raw`\s+`)})(?![\p{L}\p{N}])`,
  'giu',
);
const WORD_OR_SYMBOL = /[\p{L}\p{N}'_]+|\p{So}\uFE0F?/gu;

export function feelingOf(word: string): FeelingMatch | undefined {
  const normal = normalize(word);
  const known = words.get(normal);
  if (known) return known;
  if (LAUGHTER.test(normal)) return words.get('haha');
  for (const suffix of SUFFIXES) {
    const stem = normal.slice(0, -suffix.length);
    if (!normal.endsWith(suffix) || stem.length < MIN_STEM_LENGTH) continue;
    const match = words.get(stem);
    if (match) return match;
  }
}

/** Shortens repeated letters: "Loveeee" becomes "love". */
function normalize(word: string): string {
  return word
    .toLowerCase()
    .replace(/^'+|'+$/g, '')
    .replace(/(.)\1{2,}/gu, '$1');
}

export function feelingOfEmoji(emoji: string): FeelingMatch | undefined {
  const feeling = emojiFeelings.get(emoji.replace(/\uFE0F$/, ''));
  return feeling && { emoji, feeling };
}

/**
 * Returns the feelings from left to right. If two overlap, keeps the one that begins first. If they begin at
 * the same place, keeps the longer one.
 */
export function scanFeelings(text: string): FeelingHit[] {
  if (text.length > MAX_LENGTH) return [];
  const found = [...findPhrases(text), ...findWordsAndSymbols(text)];
  found.sort((one, other) => one.start - other.start || other.end - one.end);
  let end = 0;
  return found.filter(hit => {
    if (hit.start < end) return false;
    end = hit.end;
    return true;
  });
}

function findPhrases(text: string): FeelingHit[] {
  return Array.from(text.matchAll(ANY_PHRASE), match => {
    const [feeling, emoji] = PHRASES.find((_, group) => match[group + 1])!;
    return { start: match.index, end: match.index + match[0].length, f: { emoji, feeling } };
  });
}

function findWordsAndSymbols(text: string): FeelingHit[] {
  const hits: FeelingHit[] = [];
  for (const { 0: piece, index } of text.matchAll(WORD_OR_SYMBOL)) {
    const f = feelingOfEmoji(piece) ?? feelingOf(piece);
    if (f) hits.push({ start: index, end: index + piece.length, f });
  }
  return hits;
}

/** Returns the most frequent feeling. If several are equally frequent, returns the first. */
export function moodOf(text: string): Feeling | undefined {
  const counts = new Map<Feeling, number>();
  for (const { f } of scanFeelings(text)) counts.set(f.feeling, (counts.get(f.feeling) ?? 0) + 1);
  const most = Math.max(...counts.values());
  return [...counts].find(([, count]) => count === most)?.[0];
}
