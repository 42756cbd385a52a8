/*
 * Finds misspelled words and suggests corrections with Hunspell, for several languages at once.
 * Both exported functions get their checkers from `loadCheckers`, which skips languages without a
 * usable dictionary.
 */
import type { Hunspell } from 'hunspell-wasm';
import { readDictionary } from './dictionaries';

const MOST_SUGGESTIONS = 5;

/**
 * Holds promises, so that calls made during a load share it. A failed load stays here as
 * `undefined` and is not repeated.
 */
const checkers = new Map<string, Promise<Hunspell | undefined>>();

/** Returns the words that are misspelled in all of the languages. */
export async function findMisspellings(words: string[], languages: string[]): Promise<string[]> {
  const loaded = await loadCheckers(languages);
  // Without a checker, no word could pass the test below, and all would count as misspelled.
  if (loaded.length === 0) return [];
  return words.filter(word => !loaded.some(checker => checker.testSpelling(word)));
}

export async function suggestWords(word: string, languages: string[]): Promise<string[]> {
  const loaded = await loadCheckers(languages);
  const suggestions = loaded.flatMap(checker => checker.getSpellingSuggestions(word));
  // Earlier languages come first and can use up all five places.
  return [...new Set(suggestions)].slice(0, MOST_SUGGESTIONS);
}

/** Loads the dictionaries on first use, because each takes about 20 MB and 0.1 s. */
async function loadCheckers(languages: string[]): Promise<Hunspell[]> {
  const loaded = await Promise.all(
    languages.map(language => {
      const checker = checkers.get(language) ?? loadChecker(language);
      checkers.set(language, checker);
      return checker;
    }),
  );
  return loaded.filter(checker => checker !== undefined);
}

async function loadChecker(language: string): Promise<Hunspell | undefined> {
  try {
    const dictionary = await readDictionary(language);
    if (!dictionary) return undefined;
    const { createHunspellFromStrings } = await import('hunspell-wasm');
    return await createHunspellFromStrings(dictionary.affixes, dictionary.words);
  } catch (error) {
    console.error(`The dictionary for "${language}" could not be used:`, error);
    // Rejecting instead would make `Promise.all` fail for the other languages too.
    return undefined;
  }
}
