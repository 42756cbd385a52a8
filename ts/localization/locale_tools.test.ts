/*
 * Checks how a token and its arguments become a text: filling placeholders, choosing plural forms,
 * falling back to English, and stripping tags and direction marks. Errors are expected to be
 * logged while some text is still returned, so many tests compare both the result and the
 * collected log lines. The locale, the logger and the translation tables are shared state of the
 * imported modules, which the tests change directly.
 */
import { beforeEach, expect, test } from 'vitest';
import {
  deSanitizeHtmlTags,
  formatMessageWithArgs,
  getRawMessage,
  sanitizeHtmlTags,
  setLocaleInUse,
  setLogger,
  tEnglish,
  tr,
  tStripped,
  tStrippedWithObj,
} from './locale_tools';
import { translationsPlurals, translationsSimpleNoArgs } from './translations';

const logged: string[] = [];

// Later tests leave another locale set, so each test starts again in English. The array is emptied
// in place, as the tests hold on to this one object.
beforeEach(() => {
  logged.length = 0;
  setLogger(line => logged.push(line));
  setLocaleInUse('en');
});

/** The function `tr` without its types, so that tests can pass wrong tokens and arguments. */
const lookUp = tr as (token: string, args?: Record<string, unknown>) => string;

// A missing or undefined argument leaves its placeholder visible, whereas an empty string replaces
// it. A numeric `count` gets separators (1234 reads "1,234"), but a `count` given as a string and
// the number in `limit` do not.
test.each<[string, Record<string, unknown> | undefined, string]>([
  ['about', undefined, 'About'],
  ['donateVessaHelp', undefined, 'Zelto App Needs Your Help'],
  ['giphyIntegrationDescription', undefined, 'Enable giphy integration in Vessa'],
  ['groupMemberLeft', { name: 'Ann' }, '<b>Ann</b> left the group.'],
  ['groupMemberLeft', undefined, '<b>{name}</b> left the group.'],
  ['groupMemberLeft', { name: undefined }, '<b>{name}</b> left the group.'],
  ['andMore', { count: 1234 }, '+1,234'],
  ['andMore', { count: '1234' }, '+1234'],
  [
    'modalMessageTooLongDescription',
    { limit: 2000 },
    'Please shorten your message to 2000 characters or less.',
  ],
  // Placeholders in arguments are not replaced, and patterns like `$&`, which `replace` would interpret, are
  // shown unchanged.
  [
    'messageSnippetGroup',
    { author: '{message_snippet}', message_snippet: "$& $'" },
    "{message_snippet}: $& $'",
  ],
  ['messageSnippetGroup', { author: 'Vessa', message_snippet: '' }, 'Vessa: '],
  ['members', { count: 1 }, '1 member'],
  ['members', { count: 0 }, '0 members'],
  ['messageNewYouveGot', { count: 1 }, "You've got a new message."],
])('tr returns the text of %s with %o: "%s"', (token, args, expected) => {
  expect(lookUp(token, args)).toBe(expected);
  expect(logged).toEqual([]);
});

// `constructor` and `toString` exist on every ordinary object, so a lookup that accepted inherited
// properties would find a function instead of reporting a missing token or argument.
test.each<[string, Record<string, unknown> | undefined, string, number]>([
  ['Hello, {name}!', { name: 'Alice' }, 'Hello, Alice!', 1],
  ['constructor', undefined, 'constructor', 1],
  ['{toString}', {}, '{toString}', 1],
  ['members', {}, '{count} members', 1],
  ['members', { count: '1' }, '1 member', 1],
  ['members', { count: 'abc' }, 'abc members', 2],
])('tr logs an error instead of throwing: %s with %o', (token, args, expected, lines) => {
  expect(lookUp(token, args)).toBe(expected);
  expect(logged).toHaveLength(lines);
});

// The name mixes tags, a bare ampersand, an entity and zero-width spaces around another entity,
// and all of it must come back unchanged after the tags of the translation are removed.
test('tStripped removes the tags of a translation, but not those in a name', () => {
  const name = '<b>x</b> & y &lt; \u200B&gt;\u200B';
  expect(tStripped('groupMemberLeft', { name })).toBe(`${name} left the group.`);
  expect(tStrippedWithObj({ token: 'groupMemberLeft', name })).toBe(`${name} left the group.`);
  expect(sanitizeHtmlTags('<b>&')).toBe('&lt;b&gt;&amp;');
  for (const identifier of ['x', '-', '<', ' ']) {
    expect(() => sanitizeHtmlTags('', identifier)).toThrow('Identifier is not valid');
  }
  expect(() => deSanitizeHtmlTags('', '')).toThrow('Identifier is not valid');
});

test('uses the plural forms of each language', () => {
  const forms = { zero: 'Z', one: 'O', two: 'T', few: 'F', many: 'M', other: '{count}' };
  // Only `other` contains the count, so a digit in the result shows that this form was chosen.
  // `beforeEach` does not undo these entries.
  translationsPlurals.ar = { members: forms };
  translationsPlurals.fr = { members: forms };
  const read = (locale: 'ar' | 'fr', counts: number[]) => {
    setLocaleInUse(locale);
    return counts.map(count => tr('members', { count })).join(' ');
  };
  // In Arabic 3 is "few", 11 is "many" and 100 is "other"; French counts 0 as "one" and has "many"
  // for a million.
  expect(read('ar', [0, 1, 2, 3, 11, 100])).toBe('Z O T F M 100');
  expect(read('fr', [0, 1, 2, 1_000_000])).toBe('O O 2 M');
  expect(tEnglish('members', { count: 2 })).toBe('2 members');
});

test('shows missing translations in English, with English plurals', () => {
  translationsPlurals.pl = { members: { one: 'O', other: 'X' } };
  translationsSimpleNoArgs.pl = { about: 'Vessa: informacje' };
  setLocaleInUse('pl');
  expect([tr('about'), tr('accept')]).toEqual(['Zelto App: informacje', 'Accept']);
  // The plural rule must follow the language of the text: 3 is "few" in Polish, a form that
  // English lacks, but "other" in English.
  expect(getRawMessage('pl', { token: 'deleteMessage', count: 3 })).toBe('Delete Messages');
  expect(logged).toEqual([]);

  // The translation lacks the plural category "few".
  expect(tr('members', { count: 3 })).toBe('X');
  // Here `getRawMessage` returns the token itself, while `tr` falls back to the form `other`.
  // Together they log the two lines.
  expect(getRawMessage('pl', { token: 'members', count: 3 })).toBe('members');
  expect(logged).toHaveLength(2);
});

test('getRawMessage returns the text with its placeholders', () => {
  const raw = getRawMessage('en', { token: 'members', count: 1234 });
  expect(raw).toBe('{count} members');
  // Filling in the raw text by hand adds no separators, unlike a numeric `count` passed to `tr`.
  expect(formatMessageWithArgs(raw, { count: 1234 })).toBe('1234 members');
});

// U+202E and U+2067 both turn the text that follows right-to-left until a closing mark, which this
// name doesn't have.
test('removes direction marks from names, because they would reorder the words after the name', () => {
  const name = 'Ann\u202Eeve\u2067';
  expect(tr('blockDescription', { name })).toContain('block <b>Anneve</b>? Blocked users');
  expect(tStripped('groupLeaveDescription', { group_name: name })).toContain('leave Anneve?');
});

test('unknown tokens and wrong arguments are type errors', () => {
  // @ts-expect-error no token
  expect(tr('aboot')).toBe('aboot');
  // @ts-expect-error takes no arguments
  expect(tr('about', { name: 'Ann' })).toBe('About');
  // @ts-expect-error misses its argument
  expect(tr('blockBlockedUser', {})).toBe('Blocked {name}');
  // @ts-expect-error takes no such argument
  expect(tr('blockBlockedUser', { name: 'Ann', emoji: '' })).toBe('Blocked Ann');
  // @ts-expect-error a plural needs its count
  expect(tr('deleteMessage', {})).toBe('Delete Messages');
});
