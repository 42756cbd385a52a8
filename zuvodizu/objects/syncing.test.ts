/*
 * Tests how configuration objects are uploaded, merged and restored from dumps, without a network.
 * `storePush` plays the server: it confirms a push and returns the messages, which a test can
 * merge into another object with the same key. Time comes from the shared variable `now`. Tests
 * move it forward and don't reset it, so they may rely on time differences, but not on a fixed
 * start.
 */
import { beforeAll, expect, test } from 'vitest';
import { areEqual, fromHex, toHex } from '../crypto/bytes';
import { derive, keyPairOfSeed, ready } from '../crypto/keys';
import type { ConfigMessage } from '../types';
import type { AccountObject } from './account_object';
import { ContactsConfigWrapperNode } from './contacts';
import { ConvoInfoVolatileWrapperNode } from './convo_info_volatile';
import storedDumps from './stored_dumps.json';
import { UserConfigWrapperNode } from './user_config';
import { UserGroupsWrapperNode } from './user_groups';

const HOUR = 3_600_000;
const ALICE = `05${'a1'.repeat(32)}`;

let secretKey: Uint8Array;
let now = 1.8e12;
/**
 * The function reads `now` at each call, so objects that already exist notice when a test moves
 * the clock.
 */
const options = { now: () => now };

beforeAll(async () => {
  await ready;
  secretKey = keyPairOfSeed(new Uint8Array(32).fill(9)).secretKey;
});

/**
 * Hashes consist of seqno and position, such as 3-0 and 3-1 for two parts. Different objects can
 * therefore produce equal hashes, so give messages new ones before merging them from several
 * objects at once.
 */
function storePush(object: AccountObject): ConfigMessage[] {
  const { data, seqno } = object.push();
  const stored = data.map((part, i) => ({ data: part, hash: `${seqno}-${i}` }));
  object.confirmPushed({ seqno, hashes: stored.map(({ hash }) => hash) });
  return stored;
}

test('uploads a large configuration in parts, and after a change only the part that has changed', () => {
  const object = new ContactsConfigWrapperNode(secretKey, null, options);
  for (let i = 0; i < 1000; i++) {
    object.set({ id: `05${toHex(derive(secretKey, 'test', String(i)))}`, name: `Contact ${i}` });
  }
  const pushes: ConfigMessage[][] = [];
  // One push may not carry everything, so this repeats until nothing is left to upload.
  while (object.needsPush()) {
    pushes.push(storePush(object));
  }
  expect(pushes.length).toBeGreaterThan(1);
  expect(Math.max(...pushes.map(push => push.length))).toBe(4);

  const restored = new ContactsConfigWrapperNode(secretKey, null, options);
  const messages = pushes.flat();
  // Merges all messages but the first, and expects no hash back while that one is missing. The
  // others are not passed again later, so the equal contacts below show that the object has kept
  // them.
  expect(restored.merge(messages.slice(1))).toEqual([]);
  expect(restored.merge(messages.slice(0, 1))).toEqual([messages[0].hash]);
  expect(restored.getAll()).toEqual(object.getAll());
  expect(restored.needsPush()).toBe(false);
  expect(restored.activeHashes().sort()).toEqual(object.activeHashes().sort());

  const [contact] = restored.getAll();
  restored.set({ ...contact, nickname: 'changed' });
  // `data` holds the one new message, and `hashes` names the one outdated message that it
  // replaces.
  const { data, hashes } = restored.push();
  expect([data.length, hashes.length]).toEqual([1, 1]);
});

test('uploads configuration messages again if they are missing on the swarm, but only a few times', () => {
  const object = new ContactsConfigWrapperNode(secretKey, null, options);
  object.set({ id: ALICE });
  const [message] = storePush(object);
  for (let retry = 0; retry < 3; retry++) {
    expect(object.needsPush()).toBe(false);
    // The message is never merged back, so after two hours the object takes it for missing. It
    // must upload the same bytes and have nothing to delete. After three such rounds it stops
    // trying.
    now += 2 * HOUR;
    expect(object.needsPush()).toBe(true);
    const { data, hashes, seqno } = object.push();
    expect(data).toEqual([message.data]);
    expect(hashes).toEqual([]);
    object.confirmPushed({ seqno, hashes: [message.hash] });
  }
  now += 2 * HOUR;
  expect(object.needsPush()).toBe(false);
});

test('uploads the whole configuration again after a long time offline, and deletes nothing', () => {
  const object = new ContactsConfigWrapperNode(secretKey, null, options);
  object.set({ id: ALICE });
  const [message] = storePush(object);
  object.merge([message]);
  expect(object.activeHashes()).toEqual([message.hash]);
  now += 26 * 24 * HOUR;
  expect(object.needsPush()).toBe(false);
  // Called without using the result: `needsPush` was still false before this call, and the push
  // after it contains the whole configuration.
  object.activeHashes();
  expect(object.push()).toMatchObject({ data: [message.data], hashes: [] });
});

test('a change that is made while the configuration is being uploaded needs another upload', () => {
  const object = new ContactsConfigWrapperNode(secretKey, null, options);
  object.set({ id: ALICE });
  const { seqno } = object.push();
  object.set({ id: ALICE, nickname: 'Ali' });
  // Confirms the state from before the nickname was set, so the object still has something to
  // upload. The next push then replaces the message 'first'.
  object.confirmPushed({ seqno, hashes: ['first'] });
  expect(object.needsPush()).toBe(true);
  expect(object.push().hashes).toEqual(['first']);
});

test('ignores invalid configuration messages, and merges a valid one among them', () => {
  const object = new ContactsConfigWrapperNode(secretKey, null, options);
  const other = new ContactsConfigWrapperNode(secretKey, null, options);
  const profile = new UserConfigWrapperNode(secretKey, null, options);
  const stranger = new ContactsConfigWrapperNode(
    keyPairOfSeed(new Uint8Array(32)).secretKey,
    null,
    options,
  );
  other.set({ id: ALICE });
  profile.setName('Ann');
  stranger.set({ id: ALICE });
  const [good] = storePush(other);
  // The last two messages are intact, but belong to another kind of object and to another account.
  // The flipped bit is in the byte with index 500, so `good.data` has to be longer than 500 bytes.
  // Otherwise that copy would be valid and the test would fail.
  const bad = [
    new Uint8Array(0),
    good.data.subarray(0, 100),
    good.data.map((byte, i) => (i === 500 ? byte ^ 1 : byte)),
    new Uint8Array(1_000_000).fill(1),
    storePush(profile)[0].data,
    storePush(stranger)[0].data,
  ].map((data, i) => ({ data, hash: `bad ${i}` }));
  const before = object.makeDump();
  expect(object.merge(bad)).toEqual([]);
  expect(areEqual(object.makeDump(), before)).toBe(true);
  // Valid content is refused too if its hash is extremely long. `good` is still unmerged after
  // this, so the next line can expect its hash.
  expect(object.merge([{ ...good, hash: 'x'.repeat(1_000_000) }])).toEqual([]);
  expect(object.merge([...bad, good])).toEqual([good.hash]);
});

test('throws for an unreadable dump instead of creating an empty object', () => {
  const object = new ContactsConfigWrapperNode(secretKey, null, options);
  object.set({ id: ALICE });
  const dump = object.dump();
  const unreadable = [
    new Uint8Array(0),
    dump.subarray(0, -1),
    Uint8Array.from([...dump, 0]),
    Uint8Array.from([2, ...dump.subarray(1)]),
    new UserConfigWrapperNode(secretKey).dump(),
  ];
  for (const bytes of unreadable) {
    expect(() => new ContactsConfigWrapperNode(secretKey, bytes)).toThrow();
  }
});

test('reads dumps of all versions', () => {
  const dumps = storedDumps.version1;
  const read = <T>(Kind: new (key: Uint8Array, dump: Uint8Array) => T, dump: string) =>
    new Kind(secretKey, fromHex(dump));
  const profile = read(UserConfigWrapperNode, dumps.profile);
  expect([profile.getName(), profile.getNoteToSelfExpiry()]).toEqual(['Ann', 60]);
  expect(profile.getProfilePic().url).toBe('http://files.example.org/2');
  const contacts = read(ContactsConfigWrapperNode, dumps.contacts);
  expect(contacts.getAll()).toMatchObject([{ id: ALICE, name: 'Alice', nickname: 'Ali' }]);
  // A dump also contains the upload state: this one still needs a push and knows the hash of an
  // active message.
  expect([contacts.needsPush(), contacts.activeHashes()]).toEqual([true, ['other']]);
  const groups = read(UserGroupsWrapperNode, dumps.groups);
  expect(groups.getAllGroups()).toMatchObject([{ name: 'Chess', joinedAtSeconds: 5 }]);
  expect(groups.getAllLegacyGroups()).toMatchObject([{ members: [{ isAdmin: true }] }]);
  expect(groups.getAllCommunities()).toMatchObject([{ roomCasePreserved: 'Lounge', priority: 1 }]);
  const reading = read(ConvoInfoVolatileWrapperNode, dumps.reading);
  expect(reading.getAll1o1()).toMatchObject([{ lastReadTsMs: 5000, forcedUnread: true }]);
});
