/*
 * Checks the tables of texts against each other, so that a translation can't lose a value or break
 * the markup unnoticed. The English tables are the yardstick: they are first checked for shared
 * tokens and for their own form, then every locale in `translationLoaders` is loaded and compared
 * with them. `findFaults` does the work for both and returns a list of messages, which has to be
 * empty. Tokens that a translation lacks are not reported, because those are shown in English.
 */
import { expect, test } from 'vitest';
import { devSimpleNoArgs } from '../dev_strings';
import { enPlurals, enSimpleNoArgs, enSimpleWithArgs } from '../english';
import { translationLoaders } from '.';
import type { Translation } from './types';

/**
 * Brings the English tables into the shape of a loaded translation, so that `findFaults` can take
 * them as it takes any locale.
 */
const english: Translation = {
  simpleNoArgs: enSimpleNoArgs,
  simpleWithArgs: enSimpleWithArgs,
  plurals: enPlurals,
};

test('no token is in more than one table of English texts', () => {
  const tables = [devSimpleNoArgs, enSimpleNoArgs, enSimpleWithArgs, enPlurals];
  const tokens = tables.flatMap(table => Object.keys(table));
  // The set drops repeats, so a token found in two tables makes it smaller: 10 keys with one
  // shared give a size of 9 and the test fails. `findFaults` relies on this when it merges two
  // tables into one.
  expect(new Set(tokens).size).toBe(tokens.length);
});

test('the English texts use only the known placeholders and markup', () => {
  // Here English is compared with itself, so placeholders and tags match by definition. What can
  // fail is `checkText` and the comparison of the plural forms with the categories of `en`.
  expect(findFaults('en', english)).toEqual([]);
});

// Each entry becomes a test of its own with the locale in its title, so a locale added to
// `translationLoaders` is covered without a change here.
test.each(Object.entries(translationLoaders))(
  'the translation %s keeps the placeholders and the markup of the English texts',
  async (locale, load) => {
    // Calls the loader directly instead of `loadTranslation`, which keeps the shared tables of
    // loaded texts unchanged.
    const { translation } = await load();
    expect(findFaults(locale, translation)).toEqual([]);
  },
);

/**
 * Collects faults instead of stopping at the first, so one failed run names every token that needs
 * work.
 */
function findFaults(locale: string, { simpleNoArgs, simpleWithArgs, plurals }: Translation) {
  const faults: string[] = [];
  const expectSame = (token: string, what: string, actual: string[], expected: string[]) => {
    // Compares the lists as joined strings, so callers must pass both sides in the same order,
    // which is why they are sorted. A plural text without its `one` form would give "forms [other]
    // in place of [one other]" for Hausa.
    if (actual.join(' ') !== expected.join(' ')) {
      faults.push(`${token}: ${what} [${actual.join(' ')}] in place of [${expected.join(' ')}]`);
    }
  };

  const checkText = (token: string, text: string) => {
    // Well-formed placeholders are taken out first, so any brace that is left belongs to a broken
    // one: `{count` and `{Name}` both fail. The lookahead lets through just the bold, span and
    // `<br/>` tags in this exact spelling, so `<br>` or a tag with attributes is a fault.
    if (!text || /[{}#]|<(?!b>|\/b>|br\/>|span>|\/span>)/.test(text.replace(/\{[a-z_]+\}/g, ''))) {
      faults.push(`${token}: empty, or a character or tag that no text may hold`);
    }
  };

  // With a token in both tables the second text would replace the first and hide it from the
  // checks, which is why the first test demands distinct tokens.
  const simpleTexts = { ...simpleNoArgs, ...simpleWithArgs };
  const englishTexts: Record<string, string> = { ...enSimpleNoArgs, ...enSimpleWithArgs };
  for (const [token, text] of Object.entries(simpleTexts)) {
    checkText(token, text);
    expectSame(
      token,
      'placeholders',
      listPlaceholders(text),
      listPlaceholders(englishTexts[token]),
    );
    // Unlike placeholders, tags are compared with their repeats: a text with two bold names in
    // English needs two opening and two closing tags here as well.
    expectSame(token, 'tags', listTags(text), listTags(englishTexts[token]));
  }

  // The categories come from the language data of the runtime, not from a list kept here. For `ha`
  // they are `one` and `other`, while `ar` has six.
  const categories = new Intl.PluralRules(locale).resolvedOptions().pluralCategories.sort();
  for (const [token, forms] of Object.entries(plurals)) {
    const englishForms = Object.values(enPlurals[token as keyof typeof enPlurals]).join();
    const ownForms = Object.values(forms);
    for (const text of ownForms) {
      checkText(token, text);
    }
    // The type allows any subset of forms, so this is where a missing or surplus one shows up.
    expectSame(token, 'forms', Object.keys(forms).sort(), categories);
    // Placeholders are compared over all forms of a token together, not form by form, since a
    // singular may say "a new message" without `{count}` and languages differ in how many forms
    // they have.
    expectSame(
      token,
      'placeholders',
      listPlaceholders(ownForms.join()),
      listPlaceholders(englishForms),
    );
  }
  return faults;
}

function listPlaceholders(text: string) {
  // Repeats are dropped because a translation may name a person once where English does so twice,
  // or the other way round. Without a match `match` gives null, from which `Set` makes an empty
  // set, so the result is an empty list.
  return [...new Set(text.match(/\{[a-z_]+\}/g))].sort();
}

/**
 * Returns all tags of the text, including repeated ones, since the usual mistake is a missing closing tag.
 */
function listTags(text: string) {
  // `match` returns null for a text without tags, and the fallback turns that into an empty list
  // that can be sorted and joined.
  return (text.match(/<[^>]*>/g) ?? []).sort();
}
