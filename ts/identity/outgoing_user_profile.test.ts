/*
 * Builds profiles from several combinations of name and picture and checks what ends up in the
 * message to send. The helper passes each input through the constructor and the protobuf
 * conversion, so joining the picture with its key and splitting them again are tested together.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { StartRecord } from '../shared/contract';
import { setStartRecord } from '../shared/start_record';
import { OutgoingUserProfile } from './outgoing_user_profile';

const key = new Uint8Array(32).fill(0xab);
const url = 'https://files.test/file/abc';

beforeAll(() => setStartRecord({ deployment: { FILE_SERVER_ED_PK: 'ed' } } as StartRecord));
afterAll(() => setStartRecord(undefined));

function describe(displayName: string, profilePic?: { url?: string; key?: Uint8Array | string }) {
  const details = new OutgoingUserProfile({ displayName, updatedAtSeconds: 0, profilePic });
  const { profile, profileKey } = details.toProtobufDetails();
  return [profile?.displayName, profile?.profilePicture, profileKey];
}

test('sends a picture only with its key, and a key only with its picture', () => {
  expect(describe('Jane', { url, key })).toEqual(['Jane', url, key]);
  // The key in hex stands for the same 32 bytes as above, and a fragment that the URL already has
  // must survive the round trip.
  expect(describe('Jane', { url: `${url}#d`, key: 'ab'.repeat(32) })).toEqual([
    'Jane',
    `${url}#d`,
    key,
  ]);
  for (const picture of [undefined, {}, { url }, { key }, { url, key: new Uint8Array(0) }]) {
    const [name, picUrl, picKey] = describe('Jane', picture);
    // An unset picture may read as an empty string or as undefined, so both count as null here.
    expect([name, picUrl || null, picKey ?? null]).toEqual(['Jane', null, null]);
  }
  // The error comes from the constructor, before any conversion.
  expect(() => describe('Jane', { url, key: 'no key' })).toThrow('Not a hex string');
  expect(
    new OutgoingUserProfile({ displayName: '', updatedAtSeconds: 0 }).toProtobufDetails(),
  ).toEqual({});
});
