/*
 * Checks how an answer is divided among namespaces and how known numbers are sorted by kind.
 */
import { expect, test } from 'vitest';
import { SnodeNamespace } from './namespaces';

// For 0, 2, 3, 5 and 4, the message namespace and the four others together make two parts: 0 gets
// -2, the others -2 * 4 = -8.
test.each([
  [[5], '5:-1'],
  [[0, 2, 3, 5, 4], '0:-2 2:-8 3:-8 5:-8 4:-8'],
  [[-11, 11, 13, 14, 12], '11:-2 -11:-8 13:-8 14:-8 12:-8'],
  [[13, 12], '13:-2 12:-2'],
  [[13, 11], '11:-2 13:-2'],
  [[], ''],
])('limits the size of responses for the namespaces %j: %s', (namespaces, expected) => {
  const shares = SnodeNamespace.maxSizeMap(namespaces);
  expect(shares.map(({ namespace, maxSize }) => `${namespace}:${maxSize}`).join(' ')).toBe(
    expected,
  );
});

test('distinguishes the namespaces of accounts, groups and their configuration', () => {
  const known: number[] = [0, 2, 3, 4, 5, -11, 11, 12, 13, 14, 1];
  expect(known.filter(SnodeNamespace.isUserConfigNamespace)).toEqual([2, 3, 4, 5]);
  expect(known.filter(SnodeNamespace.isGroupConfigNamespace)).toEqual([12, 13, 14]);
  expect(known.filter(SnodeNamespace.isGroupNamespace)).toEqual([-11, 11, 12, 13, 14]);
  // 1 has no entry, so its number becomes its role.
  expect(SnodeNamespace.toRoles([-11, 1 as number])).toEqual(['groupRevoked', '1']);
});
