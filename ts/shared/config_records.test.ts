/*
 * Checks the conversion of contact and legacy group rows, and the helpers for JSON lists, log
 * texts and byte lengths. The functions are called directly with small literal rows, without a
 * database. Most cases cover absent, empty or malformed values, which must turn into fixed
 * defaults.
 */
import { expect, test } from 'vitest';
import {
  getContactInfoFromDBValues,
  getLegacyGroupInfoFromDBValues,
  maybeArrayJSONtoArray,
  stringify,
  toFixedUint8ArrayOfLength,
} from './config_records';

const contact = {
  id: '05aa',
  priority: 0,
  createdAtSeconds: 0,
  profileUpdatedSeconds: 0,
};

test('a contact has a picture if there is a URL or a key', () => {
  expect(getContactInfoFromDBValues(contact)).not.toHaveProperty('profilePicture');
  expect(getContactInfoFromDBValues({ ...contact, avatarPointer: 'u' }).profilePicture).toEqual({
    url: 'u',
    key: null,
  });
  // Two hex digits make one byte, so "0102" becomes the bytes 1 and 2. The missing URL must be
  // null, not left out.
  expect(getContactInfoFromDBValues({ ...contact, profileKey: '0102' }).profilePicture).toEqual({
    url: null,
    key: Uint8Array.of(1, 2),
  });
  const timers = [undefined, 0, -5, 86_400].map(
    expireTimer => getContactInfoFromDBValues({ ...contact, expireTimer }).expirationTimerSeconds,
  );
  // A missing, zero or negative timer counts as off, and only 86,400 passes unchanged.
  expect(timers).toEqual([0, 0, 0, 86_400]);
});

test('converts the database row of a legacy group into a record for the configuration', () => {
  const group = {
    id: '05bb',
    members: '["a","b"]',
    groupAdmins: ['b'],
    encPubkeyHex: '',
    encSeckeyHex: '',
    expireTimer: 3600,
    lastJoinedTimestamp: 1_700_000_000_999,
  };
  // The members come as JSON text and the admins as an array, since both formats are accepted. The
  // join time is cut down to whole seconds: 1,700,000,000,999 ms gives 1,700,000,000, where
  // rounding would give one more.
  expect(getLegacyGroupInfoFromDBValues({ ...group, expirationMode: 'deleteAfterSend' })).toEqual({
    pubkeyHex: '05bb',
    name: '',
    priority: 0,
    members: [
      { pubkeyHex: 'a', isAdmin: false },
      { pubkeyHex: 'b', isAdmin: true },
    ],
    disappearingTimerSeconds: 3600,
    encPubkey: new Uint8Array(0),
    encSeckey: new Uint8Array(0),
    joinedAtSeconds: 1_700_000_000,
  });
  // The mode outweighs the timer: 3600 is still set in the row, but "off" yields 0.
  const isOff = getLegacyGroupInfoFromDBValues({ ...group, expirationMode: 'off' });
  expect(isOff.disappearingTimerSeconds).toBe(0);
  // JSON that isn't a list, broken JSON and undefined all give an empty list instead of an error.
  expect(['{"a":1}', '[', undefined].map(maybeArrayJSONtoArray)).toEqual([[], [], []]);
});

test('stringify returns readable texts for bytes and big integers', () => {
  const bytes = Uint8Array.of(1, 2, 3);
  // `JSON.stringify` calls a buffer's `toJSON` before the replacer sees it, so `buffer` takes
  // another path than `bytes` and gets a text without a length.
  const value = { bytes, buffer: Buffer.from(bytes), big: -5n };
  expect(JSON.parse(stringify(value))).toEqual({
    bytes: 'Uint8Array(3): 010203',
    buffer: 'Buffer: 010203',
    big: { $bigint: '-5' },
  });
  expect(() => toFixedUint8ArrayOfLength(new Uint8Array(33), 32)).toThrow(
    'Expected length 32 but got: 33',
  );
});
