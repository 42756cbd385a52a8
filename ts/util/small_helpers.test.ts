/*
 * Checks small helpers for texts, numbers, lists, buffers and errors with inputs at the edges of
 * their rules. Each test builds its own inputs. The last one works on the global performance
 * timeline, where other code may add entries too, so it looks only at names that begin with
 * `save`.
 */
import { expect, test } from 'vitest';
import { Errors } from './describe_error';
import { HTTPError, OnionPathEmptyError } from './errors';
import { abbreviateNumber, clampNumber } from './numbers';
import { uniqFromListOfList } from './object_utils';
import { perfEnd, perfStart } from './performance';
import { reallyJsonStringify } from './really_json_stringify';
import { RingBuffer } from './ring_buffer';
import { toSearchableString } from './searchable_string';
import { collapseString } from './string';

test('shortens and normalises texts and numbers', () => {
  const names = [
    'Éric',
    'E\u0301RIC',
    'ПРИВЕТ',
    'Ƙasa',
    'Ẹ̀kọ́',
    'Ụṅụ',
    'Đường',
    'أحمد ى',
    undefined,
  ];
  const simplified = ['eric', 'eric', 'привет', 'kasa', 'eko', 'unu', 'duong', 'احمد ي', ''];
  expect(names.map(toSearchableString)).toEqual(simplified);
  // The limit is 6 + 4 + 1 = 11 characters, so 11 stay whole and 12 are cut.
  expect(collapseString('12345678901')).toBe('12345678901');
  expect(collapseString('123456789012')).toBe('123456…9012');
  // Each emoji here is several code points but counts as one character. That makes 14, of which
  // the first 6 and the last 4 remain.
  expect(collapseString('12345👩‍👧7890👩‍👧23👩‍👧')).toBe('12345👩‍👧…👩‍👧23👩‍👧');
  expect(collapseString('x'.repeat(33), 15, 15, true)).toHaveLength(33);
  expect(collapseString('x'.repeat(34), 15, 15, true)).toBe(
    `${'x'.repeat(15)} … ${'x'.repeat(15)}`,
  );
  expect(
    uniqFromListOfList([
      ['a', 'b'],
      ['b', null, 'c'],
    ]),
  ).toEqual(['a', 'b', 'c']);
  expect(clampNumber(5, 10, 1)).toBe(10);

  // 1.005 is stored as slightly less, so `toFixed(2)` would give 1.00 instead of 1.01. 999_999
  // must become 1m, not 1000k, and 1e15 stays in the greatest unit.
  const abbreviations = [999, 1000, 1005, 1500, 1_234_567, 999_999, 1e15];
  expect(abbreviations.map(number => abbreviateNumber(number))).toEqual([
    '999',
    '1k',
    '1.01k',
    '1.5k',
    '1.23m',
    '1m',
    '1000t',
  ]);
  expect([1500, 999_999].map(number => abbreviateNumber(number, 0))).toEqual(['2k', '1m']);
});

test('a full ring buffer drops the oldest items', () => {
  const buffer = new RingBuffer<number>(4);
  for (const [count, expected] of [
    [4, [0, 1, 2, 3]],
    [5, [1, 2, 3, 4]],
    [10, [6, 7, 8, 9]],
  ] as const) {
    // The same buffer serves all rounds, so `clear` must also work after old items were dropped.
    buffer.clear();
    Array.from({ length: count }, (_, i) => buffer.insert(i));
    expect(buffer.toArray()).toEqual(expected);
  }
  expect([buffer.has(5), buffer.has(6), buffer.getLength()]).toEqual([false, true, 4]);
});

test('the text of an error contains its class, and every other thrown value has a readable text', () => {
  const error = new HTTPError('no route', { status: 502 });
  expect(error.stack).toMatch(/^HTTPError: 502 Error: no route\n/);
  const wrapped = new Error('outer', { cause: new OnionPathEmptyError() });
  expect(Errors.toString(wrapped)).toBe(
    `${wrapped.stack}\nCaused by: OnionPathEmptyError: onion path is empty`,
  );
  // An object without a prototype has no `toString`, so `String(value)` would throw for it.
  const values = [{ message: 'm' }, 5, null, Object.create(null)];
  expect(values.map(Errors.toString)).toEqual(['m', '5', 'null', '[object Object]']);
});

test('reallyJsonStringify returns a text for every value, even if it cannot be converted to JSON', () => {
  const cycle: { self?: object } = {};
  cycle.self = cycle;
  // `JSON.stringify` throws for the cycle and the bigint, and returns `undefined` for `undefined`.
  expect([cycle, undefined, 5n, 'a'].map(value => reallyJsonStringify(value))).toEqual([
    '[object Undefined]',
    '[object Undefined]',
    '[object Undefined]',
    '"a"',
  ]);
});

test('the performance timeline keeps only the latest measure of each name', () => {
  for (const id of ['a', 'b', 'b']) perfStart(`save-${id}`);
  for (const id of ['a', 'b', 'b']) perfEnd(`save-${id}`, 'save');
  const names = performance.getEntries().map(({ name }) => name);
  // The marks `save-a` and `save-b` would pass this filter too, so they must be gone as well as
  // the older measures.
  expect(names.filter(name => name.startsWith('save'))).toEqual(['save']);
});
