/*
 * Checks how ids are told apart, converted to lower case, stripped of their prefix, shortened and
 * found in a text.
 */
import { expect, test } from 'vitest';
import { PubKey } from './pub_key';

/**
 * Two characters, 32 times, give the 64 hex digits after a prefix. The mixed case shows whether a
 * conversion to lower case took place.
 */
const digits = 'Ab'.repeat(32);

test('validate accepts all ids, is05Pubkey only accounts, is03Pubkey only groups', () => {
  const cases: Array<[text: string, valid: boolean, account: boolean, group: boolean]> = [
    [`05${digits}`, true, true, false],
    [`03${digits}`, true, false, true],
    [`15${digits}`, true, false, false],
    [`00${digits}`, true, false, false],
    [digits, true, false, false],
    [`05${digits.slice(32)}`, true, false, false],
    [`__lexward_group__!05${digits}`, true, false, false],
    [`95${digits}`, false, false, false],
    [`05${digits.slice(1)}`, false, false, false],
    [`05${digits.slice(1)}(`, false, false, false],
    [`05${digits}\n`, false, false, false],
    ['', false, false, false],
  ];
  // A failing row is named in the output, because `text` is also passed to `expect` as its
  // message.
  for (const [text, valid, account, group] of cases) {
    expect([PubKey.validate(text), PubKey.is05Pubkey(text), PubKey.is03Pubkey(text)], text).toEqual(
      [valid, account, group],
    );
    // Valid group ids and blinded ids get the error text as well, since only `05` ids count here.
    expect(PubKey.validateWithErrorNoBlinding(text), text).toBe(
      account ? undefined : 'This Zeltoline is invalid. Please check and try again.',
    );
  }
});

test('cast converts ids to lower case, and isEqual ignores the case', () => {
  const pubkey = PubKey.cast(`05${digits}`);
  expect(pubkey.key).toBe(`05${digits.toLowerCase()}`);
  expect(pubkey.isEqual(`05${digits}`)).toBe(true);
  // An empty value fails in `cast` itself, which appends a colon and the value. `x` gets as far as
  // the constructor, whose message has neither.
  expect(() => PubKey.cast('')).toThrow('Invalid pubkey string passed: ');
  expect(() => PubKey.cast('x')).toThrow('Invalid pubkey string passed');
});

test("removePrefixIfNeeded removes the prefix of a blinded id, but not that of a group's id", () => {
  expect(PubKey.removePrefixIfNeeded(`15${digits}`)).toBe(digits);
  expect(PubKey.removePrefixIfNeeded(`03${digits}`)).toBe(`03${digits}`);
});

test('shorten keeps the first and the last characters of a long id', () => {
  expect(PubKey.shorten('12345678')).toBe('12345678');
  // The limit is twice `keepCharacters`: with the default of 4, eight characters stay as they are
  // and nine are shortened.
  expect(PubKey.shorten('123456789')).toBe('(1234...6789)');
  expect(PubKey.shorten(`05${digits}`, { keepCharacters: 6, withParenthesis: false })).toBe(
    '05AbAb...AbAbAb',
  );
});

test('regexForPubkeys finds mentions in a text', () => {
  const mention = new RegExp(`@${PubKey.regexForPubkeys}`, 'g');
  expect(`hi @05${digits}, and @15${digits}!`.match(mention)).toHaveLength(2);
});
