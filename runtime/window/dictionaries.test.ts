import { createHunspellFromStrings } from 'hunspell-wasm';
import { expect, test } from 'vitest';
import { decodeDictionary } from './dictionaries';

test('reads a dictionary in an old character set', async () => {
  const toBytes = (text: string) => Buffer.from(text, 'latin1');
  // The name (flag) of this rule for word endings is "é", which is a single byte in this character set.
  const affixes = toBytes('SET ISO8859-1\nSFX é Y 1\nSFX é 0 n .\n');
  const dictionary = decodeDictionary(affixes, toBytes('1\nStraße/é\n'));
  const checker = await createHunspellFromStrings(dictionary.affixes, dictionary.words);
  const words = ['Straße', 'Straßen', 'Strasse'];
  expect(words.map(word => checker.testSpelling(word))).toEqual([true, true, false]);
});
