/*
 * Checks `getInitials` against a table of names. The double space leaves an empty second part,
 * hence only "J".
 */
import { expect, test } from 'vitest';
import { getInitials } from './initials';

test.each([
  ['John Doe Alice', 'JD'],
  ['John-Doe', 'JD'],
  ['Johnny', 'JO'],
  ['John  Doe', 'J'],
  ['05bcd', 'B'],
  ['ß', 'SS'],
  ['John ß', 'JS'],
  ['(محمد)', 'مح'],
  ['🦊', '🦊'],
  ['', undefined],
])('the initials of "%s" are %s', (name, initials) => {
  expect(getInitials(name)).toBe(initials);
});
