/*
 * Runs the password check with lengths at and just past both limits and with characters inside and
 * outside the allowed set, and compares the exact English error text, or null for valid input.
 */
import { expect, test } from 'vitest';
import { validatePassword } from './validate_password';

const LENGTH = 'Password must be between 6 and 256 characters long';
const CHARACTERS = 'Password must only contain letters, numbers and symbols';

test.each([
  ['123456', null],
  ['#'.repeat(256), null],
  ['a B-!?/\\().,_`~@#$%^&*+=[]{}|<>:;9', null],
  ['', LENGTH],
  ['12345', LENGTH],
  ['1'.repeat(257), LENGTH],
  [123456, CHARACTERS],
  ['pässword', CHARACTERS],
  ['tab\there', CHARACTERS],
  ["it's me", CHARACTERS],
  ['line end\n', CHARACTERS],
])('checks the password %j', (password, error) => {
  expect(validatePassword(password)).toBe(error);
});
