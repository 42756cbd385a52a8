/*
 * Checks that hashing is repeatable, which needs the fixed salt, and that a different or an empty
 * password does not match.
 */
import { expect, test } from 'vitest';
import { generateHash, matchesHash } from './password_hash';

test('returns the same hash for equal passwords only', async () => {
  const hash = await generateHash('pässword');
  expect(await generateHash('pässword')).toBe(hash);
  expect(await matchesHash('pässword', hash)).toBe(true);
  expect(await matchesHash('password', hash)).toBe(false);
  expect(await matchesHash('', hash)).toBe(false);
});
