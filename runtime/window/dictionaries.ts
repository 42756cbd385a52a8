/**
 * Finds Hunspell dictionaries. English is included in the application, others are installed on the system.
 */
import { readdir, readFile } from 'node:fs/promises';
import path from 'node:path';

type Dictionary = { affixes: string; words: string };

const FOLDER = '/usr/share/hunspell';
const ENGLISH = ['en-US', 'en'];

/**
 * Returns language tags such as "en-US". A tag without a region, such as "en", means any dictionary of that
 * language.
 */
export async function listSpellCheckerLanguages(): Promise<string[]> {
  return [...new Set([...ENGLISH, ...(await findFiles()).keys()])];
}

export async function readDictionary(language: string): Promise<Dictionary | undefined> {
  const file = (await findFiles()).get(language);
  if (file) {
    const [affixes, words] = await Promise.all([readFile(`${file}.aff`), readFile(`${file}.dic`)]);
    return decodeDictionary(affixes, words);
  }
  if (!ENGLISH.includes(language)) return undefined;
  const { default: english } = await import('dictionary-en');
  return decodeDictionary(english.aff, english.dic);
}

/** Returns the paths of the dictionaries by language, without ".aff" and ".dic". */
async function findFiles(): Promise<Map<string, string>> {
  const files = new Map<string, string>();
  for (const name of (await readdir(FOLDER).catch(() => [])).sort()) {
    if (!name.endsWith('.aff')) continue;
    const base = name.slice(0, -'.aff'.length);
    const language = base.replace('_', '-');
    files.set(language, path.join(FOLDER, base));
    const [withoutRegion] = language.split('-');
    if (!files.has(withoutRegion)) files.set(withoutRegion, path.join(FOLDER, base));
  }
  return files;
}

/**
 * Converts dictionaries to UTF-8. Many use an older character set, whose name is in the file with the
 * affixes.
 */
export function decodeDictionary(affixes: Uint8Array, words: Uint8Array): Dictionary {
  const [, characterSet = 'ISO8859-1'] =
    /^SET\s+(\S+)/m.exec(Buffer.from(affixes).toString('latin1')) ?? [];
  const label = characterSet.replace(/^ISO(?=\d)/i, 'iso-').replace(/^microsoft-cp/i, 'windows-');
  const decoder = new TextDecoder(label);
  const text = decoder.decode(affixes);
  if (decoder.encoding === 'utf-8') return { affixes: text, words: decoder.decode(words) };
  // Tell Hunspell that flags (names of rules for word endings) are UTF-8 characters now. In the old character
  // set, each flag was a single byte.
  const flags = /^FLAG\s/m.test(text) ? '' : 'FLAG UTF-8\n';
  return {
    affixes: `SET UTF-8\n${flags}${text.replace(/^SET\s.*$/m, '')}`,
    words: decoder.decode(words),
  };
}
