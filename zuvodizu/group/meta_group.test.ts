/*
 * Runs several devices of one group in memory and lets them exchange messages without a network. A
 * test usually builds an admin with createGroup, turns its pending changes into stored messages
 * with storeAll, and hands these to other wrappers through metaMerge. The people are made once and
 * shared by the tests, while every wrapper has its own state. Where the order of changes matters,
 * the devices read a common clock that the test moves forward by hand.
 */
import { beforeAll, expect, test } from 'vitest';
import { Writer } from '../config/writer';
import { toHex } from '../crypto/bytes';
import { keyOfId } from '../crypto/ids';
import { ready } from '../crypto/keys';
import { makePerson, type Person } from '../testing/people';
import type { ConfigMessage } from '../types';
import type { GroupMerge } from './group_state';
import { sealKeys } from './keys_message';
import { MetaGroupWrapperNode } from './meta_group';
import { sealSigned } from './signed_config';

const NOTHING: GroupMerge = { groupInfo: [], groupMember: [], groupKeys: [] };

/**
 * The group is made like a person, because only its key pair is needed: its public key identifies
 * the group, and its secret key turns a wrapper into an admin.
 */
let group: Person;
let alice: Person;
let bob: Person;
let carol: Person;

beforeAll(async () => {
  await ready;
  [group, alice, bob, carol] = [4, 1, 2, 3].map(makePerson);
});

test("members can merge the parts of the group's configuration in any order, but cannot change them", () => {
  const admin = createGroup(alice, bob);
  const { groupInfo, groupMember, groupKeys } = storeAll(admin);
  let member = open(bob);
  // Without the keys, the member can read neither message yet. They must be kept rather than
  // dropped, since only the keys are merged later.
  member.metaMerge({ ...NOTHING, groupInfo, groupMember });
  expect(member.infoGet().name).toBeNull();
  expect(member.keyGetAll()).toEqual([]);
  expect(() => member.keyGetCurrentGen()).toThrow('no key yet');
  // Reopening from the dump shows that the messages still waiting for a key are part of the dump.
  member = open(bob, { metaDumped: member.metaDump() });
  member.metaMerge({ ...NOTHING, groupKeys });
  expect(admin.memberGet(bob.id)?.memberStatus).toBe('INVITE_SENDING');
  // The sending state exists only on the admin's device. Without this reset, the member lists
  // compared below would differ.
  admin.memberResetAllSendingState();
  expect(member.infoGet()).toEqual(admin.infoGet());
  expect(member.memberGetAll()).toEqual(admin.memberGetAll());
  expect(member.keyGetEncryptionKeyHex()).toBe(admin.keyGetEncryptionKeyHex());
  expect(member.needsPush()).toBe(false);

  // Besides returning the bytes, metaDump marks the state as dumped, so needsDump can only become
  // true again through a later change.
  const before = toHex(member.metaDump());
  // All but the last call fail because there is no admin key. The last one offers a secret key
  // that does not belong to this group.
  const changes: (() => void)[] = [
    () => member.infoSet({ name: 'mine' }),
    () => member.infoDestroy(),
    () => member.memberConstructAndSet(carol.id),
    () => member.memberSetPromoted(bob.id),
    () => member.memberEraseAndRekey([alice.id]),
    () => member.keyRekey(),
    () => member.generateSupplementKeys([carol.id]),
    () => member.makeSwarmSubAccount(carol.id),
    () => member.loadAdminKeys(alice.secretKey),
  ];
  for (const change of changes) {
    expect(change).toThrow();
  }
  // This method is open to members who are no admins, so it must not throw, but it must not change
  // anything here either.
  member.memberResetAllSendingState();
  // Uses metaMakeDump because metaDump would reset the flag that the next line checks.
  expect(toHex(member.metaMakeDump())).toBe(before);
  expect(member.needsDump()).toBe(false);

  member.loadAdminKeys(group.secretKey);
  member.memberSetPromotionAccepted(bob.id);
  expect(member.needsPush()).toBe(true);
});

test("ignores changes of the group's configuration that a member has forged", () => {
  const admin = createGroup(alice, bob);
  const stored = storeAll(admin);
  const member = open(bob);
  member.metaMerge(stored);
  const [key] = member.keyGetAll();
  // The forger knows the real encryption key but signs with another key pair. The member can
  // therefore decrypt the config messages, and only the signature check in openSigned tells them
  // apart. The clock is a minute ahead, so the changes cannot be ignored merely for being older.
  const forger = new MetaGroupWrapperNode(
    {
      groupEd25519Pubkey: carol.publicKey,
      groupEd25519Secretkey: carol.secretKey,
      userEd25519Secretkey: bob.secretKey,
      metaDumped: null,
    },
    { makeKey: () => key, now: () => Date.now() + 60_000 },
  );
  forger.infoSet({ name: 'forged' });
  forger.memberConstructAndSet(bob.id);
  forger.memberSetPromotionAccepted(bob.id);
  forger.keyRekey();
  member.metaMerge(storeAll(forger));
  expect(member.infoGet().name).toBe('group');
  expect(member.memberGet(bob.id)?.nominatedAdmin).toBe(false);
  expect(member.keyGetAll()).toHaveLength(1);
});

test('removed members get no later encryption keys, and new members get no earlier ones', () => {
  const admin = createGroup(alice, bob);
  const first = storeAll(admin);
  admin.metaMerge(first);
  const firstKey = admin.keyGetEncryptionKeyHex();
  const removed = open(bob);
  removed.metaMerge(first);

  // carol is not in the group yet, so marking her must not create a member.
  admin.membersMarkPendingRemoval([bob.id, carol.id], true);
  expect(admin.memberGetAllPendingRemovals().map(({ pubkeyHex }) => pubkeyHex)).toEqual([bob.id]);
  expect(admin.memberEraseAndRekey([bob.id])).toBe(true);
  // The second call finds nobody to remove and must not change the key. The generations are thus 1
  // from createGroup, 2 from the first removal and 3 from keyRekey below.
  expect(admin.memberEraseAndRekey([bob.id])).toBe(false);
  const between = storeAll(admin);
  admin.memberConstructAndSet(carol.id);
  admin.keyRekey();
  admin.infoSet({ name: 'without Bob' });
  expect(admin.keyGetCurrentGen()).toBe(3);
  const later = storeAll(admin);

  // The new name is encrypted with a key that bob never receives, so his device stays at the old
  // name and the first key.
  for (const stored of [between, later]) removed.metaMerge(stored);
  expect(removed.keyGetAll().map(toHex)).toEqual([firstKey]);
  expect(removed.infoGet().name).toBe('group');

  const newcomer = open(carol);
  for (const stored of [first, between, later]) newcomer.metaMerge(stored);
  expect(newcomer.infoGet().name).toBe('without Bob');
  expect(newcomer.keyGetAll()).toHaveLength(1);
  // A supplement is merged like any other keys message. Its hash can be any text that is not used
  // yet.
  const supplement = { data: admin.generateSupplementKeys([carol.id]), hash: 'supplement' };
  newcomer.metaMerge({ ...NOTHING, groupKeys: [supplement] });
  expect(newcomer.keyGetAll()).toEqual(admin.keyGetAll());
});

test('keeps a member who is invited again while another admin is still removing them', () => {
  let seconds = 1_800_000_000;
  const options = { groupEd25519Secretkey: group.secretKey };
  const admin = open(alice, options, { now: () => seconds * 1000 });
  const other = open(carol, options, { now: () => seconds * 1000 });
  for (const { id } of [alice, bob, carol]) admin.memberConstructAndSet(id);
  admin.keyRekey();
  admin.membersMarkPendingRemoval([bob.id], false);
  other.metaMerge(storeAll(admin));

  admin.memberEraseAndRekey([bob.id]);
  admin.memberConstructAndSet(bob.id);
  admin.keyRekey();
  seconds += 10;
  // Returns true because this device has not yet heard that bob was removed and invited again.
  expect(other.memberEraseAndRekey([bob.id])).toBe(true);
  // The push is taken before merging the admin's messages, so that both sides have really acted
  // without knowing of each other. The removal is 10 seconds later than the new invitation, and
  // bob must stay nevertheless.
  const removal = storeAll(other);
  other.metaMerge(storeAll(admin));
  admin.metaMerge(removal);
  for (const device of [admin, other]) expect(device.memberGet(bob.id)).not.toBeNull();

  // Now both devices know the new invitation, so a further removal has to take effect.
  admin.memberEraseAndRekey([bob.id]);
  other.metaMerge(storeAll(admin));
  expect(other.memberGet(bob.id)).toBeNull();
});

test('removes a member even if another admin marks the invitation as accepted before learning of the removal', () => {
  let seconds = 1_800_000_000;
  const options = { groupEd25519Secretkey: group.secretKey };
  const admin = open(alice, options, { now: () => seconds * 1000 });
  const other = open(carol, options, { now: () => seconds * 1000 });
  for (const { id } of [alice, bob, carol]) admin.memberConstructAndSet(id);
  admin.keyRekey();
  other.metaMerge(storeAll(admin));
  admin.membersMarkPendingRemoval([bob.id], false);
  seconds += 10;
  // This change is 10 seconds newer than the removal mark, so letting the latest status win would
  // bring bob back.
  other.memberSetInviteAccepted(bob.id);
  const answer = storeAll(other);
  other.metaMerge(storeAll(admin));
  admin.metaMerge(answer);
  for (const device of [admin, other]) {
    expect(device.memberGet(bob.id)?.memberStatus).toBe('REMOVED_MEMBER');
  }
});

test('stores when a member was last invited', () => {
  let seconds = 1_800_000_000;
  const options = {
    groupEd25519Pubkey: group.publicKey,
    groupEd25519Secretkey: group.secretKey,
    userEd25519Secretkey: alice.secretKey,
    metaDumped: null,
  };
  const admin = new MetaGroupWrapperNode(options, { now: () => seconds * 1000 });
  const invitedAt = () => admin.memberGet(bob.id)?.invitedAtSeconds;
  admin.memberConstructAndSet(bob.id);
  seconds += 10;
  admin.memberSetInviteSent(bob.id);
  admin.memberSetInviteAccepted(bob.id);
  // Sending and accepting happen 10 seconds after the invitation and leave its date alone. Going
  // back to "not sent" counts as a new invitation and sets the date to the current time.
  expect(invitedAt()).toBe(seconds - 10);
  admin.memberSetInviteNotSent(bob.id);
  expect(invitedAt()).toBe(seconds);
  admin.memberEraseAndRekey([bob.id]);
  seconds += 10;
  admin.memberConstructAndSet(bob.id);
  expect(invitedAt()).toBe(seconds);
});

test('encrypts a message with a new key only if the members have the key already, or get it together with the message', () => {
  const admin = createGroup(alice, bob);
  const usesNewest = () => admin.keyGetEncryptionKeyHex() === toHex(admin.keyGetAll()[0]);
  storeAll(admin);
  admin.memberEraseAndRekey([bob.id]);
  // memberEraseAndRekey does not promise an immediate push, so messages keep the old key until
  // storeAll has confirmed the new one.
  expect(usesNewest()).toBe(false);
  storeAll(admin);
  expect(usesNewest()).toBe(true);

  admin.memberConstructAndSet(carol.id);
  admin.keyRekey();
  // keyRekey passes isPushedAtOnce, so a message encrypted now may use the new key, which is sent
  // along with it.
  expect(usesNewest()).toBe(true);
  admin.push();
  // Once push has handed out the key, a later message no longer travels with it. The old key is
  // used again until the push is confirmed.
  expect(usesNewest()).toBe(false);
  const stored = storeAll(admin);
  expect(usesNewest()).toBe(true);
  const member = open(carol);
  member.metaMerge(stored);
  expect(member.keyGetEncryptionKeyHex()).toBe(admin.keyGetEncryptionKeyHex());
});

test('uploads new encryption keys again if they are missing on the swarm, but only a few times', () => {
  const admin = createGroup(alice, bob);
  const lost = storeAll(admin);
  expect(admin.needsPush()).toBe(false);
  let pushes = 0;
  // Merging an empty list of keys messages tells the admin that the stored one is gone. Each round
  // uploads and confirms it, then merges again without it. The loop ends only because the admin
  // gives up after four uploads.
  for (admin.metaMerge({ ...lost, groupKeys: [] }); admin.needsPush(); pushes++) {
    expect(admin.push().groupKeys).not.toBeNull();
    admin.metaConfirmPushed({ groupInfo: null, groupMember: null });
    admin.metaMerge(NOTHING);
  }
  expect(pushes).toBe(4);
});

test('rejects invalid input without changing the group, and shows no secrets in errors', () => {
  const admin = createGroup(alice, bob);
  const stored = storeAll(admin);
  admin.metaMerge(stored);
  const dump = admin.metaDump();
  const noise = [0, 1, 100, 1_000_000].map(size => new Uint8Array(size).fill(1));
  const wrongPlace = [...stored.groupInfo, ...stored.groupKeys].map(({ data }) => data);
  // The real messages lack their last byte here, so they are damaged whichever of the three lists
  // they arrive in.
  const foreign = [...noise, ...wrongPlace.map(data => data.subarray(0, -1))];
  const messages = foreign.map((data, i) => ({ data, hash: `noise ${i}` }));
  const before = [admin.infoGet(), admin.memberGetAll(), admin.keyGetAll(), admin.needsPush()];
  admin.metaMerge({ groupInfo: messages, groupMember: messages, groupKeys: messages });
  expect([admin.infoGet(), admin.memberGetAll(), admin.keyGetAll(), admin.needsPush()]).toEqual(
    before,
  );

  const newer = Uint8Array.from(dump);
  newer[0]++;
  const endless = Uint8Array.of(...dump.subarray(0, -1), 7, 31, 255, 255, 255, 255, 255, 255);
  // The noise includes an empty array: unlike null, which starts a new state, an empty dump is an
  // error.
  const wrongDumps = [...noise, newer, dump.subarray(0, -1), Uint8Array.of(...dump, 0), endless];
  for (const metaDumped of wrongDumps) {
    // Allows only lower-case words, commas and one colon, as in "malformed data: no such
    // generation". A key printed as bytes or hex would bring in digits and fail the match.
    expect(() => open(alice, { metaDumped })).toThrow(/^[a-z ,]+(: [a-z ]+)?$/);
  }
  expect(() => open(alice, { groupEd25519Secretkey: alice.secretKey })).toThrow('admin key');
  expect(() => admin.memberSetInviteSent(carol.id)).toThrow('member');
  expect(() => admin.memberGet('05')).toThrow('id');
});

test('a member with an invalid id does not prevent others from reading', () => {
  const admin = createGroup(alice, bob);
  admin.memberConstructAndSet(`05${'00'.repeat(32)}`);
  const member = open(bob);
  member.metaMerge(storeAll(admin));
  // Counts alice, bob and the member with the odd id, whose entry stays in the list.
  expect(member.memberGetAll()).toHaveLength(3);
});

test('invalid data from one admin does not break the group for others', () => {
  const nobody = new Uint8Array(5);
  const lastDate = Number.MAX_SAFE_INTEGER;
  // The generation is far above the limit of 2 ** 32 in readBody. Although there are no readers,
  // the admin can open the message, because sealKeys adds the group's own key to the recipients.
  const lastKeys = { keys: [{ generation: lastDate, key: new Uint8Array(32) }], readers: [] };
  // The entries are functions because each round creates a group with its own random key, and a
  // record must be encrypted with that key to be read at all.
  const nonsense: [name: string, (key: Uint8Array) => Partial<GroupMerge>][] = [
    ['a member without key', key => ({ groupMember: [writeMember(key, nobody, 0)] })],
    [
      'somebody deleted for ever',
      key => ({ groupMember: [writeMember(key, keyOfId(carol.id, '05'), lastDate)] }),
    ],
    [
      'a key after which none can come',
      () => ({ groupKeys: [{ data: sealKeys(group.secretKey, lastKeys), hash: 'last' }] }),
    ],
  ];
  for (const [name, write] of nonsense) {
    const admin = createGroup(alice, bob);
    admin.metaMerge(storeAll(admin));
    admin.metaMerge({ ...NOTHING, ...write(admin.keyGetAll()[0]) });
    try {
      admin.memberConstructAndSet(carol.id);
    } catch {
      // Ignore the error: changes fail once the record has the highest possible date.
    }
    admin.keyRekey();
    const member = open(bob);
    member.metaMerge(storeAll(admin));
    admin.memberResetAllSendingState();
    expect(member.memberGetAll(), name).toEqual(admin.memberGetAll());
    // The dump must also load again with whatever the admin has kept of the invalid data.
    const reopened = open(alice, { metaDumped: admin.metaDump() });
    expect(reopened.memberGetAll(), name).toEqual(admin.memberGetAll());
  }
});

/** Returns a validly signed message with a single record, which may be invalid. */
function writeMember(groupKey: Uint8Array, key: Uint8Array, gone: number): ConfigMessage {
  const content = new Writer().byte(0).byte(0).int(0).int(1).blob(key).int(gone);
  // A record with a deletion date gets no fields, while one with date 0 gets a single field.
  content.list(gone === 0 ? [0] : [], field => content.int(field).int(1).blob(''));
  // The signature is genuine, so the content gets past openSigned. sealSigned uses only the key,
  // so the generation given here has no effect.
  const data = sealSigned(
    group.secretKey,
    { generation: 1, key: groupKey },
    'members',
    content.finish(),
  );
  return { data, hash: toHex(data.slice(1, 12)) };
}

/**
 * The first member is the admin's own account. The new key is not pushed yet: callers need
 * storeAll before others can read anything.
 */
function createGroup(...members: Person[]): MetaGroupWrapperNode {
  const admin = open(members[0], { groupEd25519Secretkey: group.secretKey });
  expect(admin.needsPush()).toBe(false);
  admin.infoSet({ ...admin.infoGet(), name: 'group' });
  for (const { id } of members) {
    admin.memberConstructAndSet(id);
  }
  admin.memberSetPromotionAccepted(members[0].id);
  admin.keyRekey();
  return admin;
}

/**
 * The defaults open an ordinary member's device with no saved state. `options` comes last in the
 * object and so overrides them, for example with the group's secret key.
 */
function open(person: Person, options = {}, tools = {}): MetaGroupWrapperNode {
  return new MetaGroupWrapperNode(
    {
      groupEd25519Pubkey: group.publicKey,
      groupEd25519Secretkey: null,
      userEd25519Secretkey: person.secretKey,
      metaDumped: null,
      ...options,
    },
    tools,
  );
}

/** Simulates a successful push. Returns the messages that others then find on the swarm. */
function storeAll(admin: MetaGroupWrapperNode): GroupMerge {
  const { groupInfo, groupMember, groupKeys } = admin.push();
  // Derives the hash from bytes 1 to 11 of the message, so the same message gets the same hash
  // whenever it is stored.
  const store = (messages: Uint8Array[]) =>
    messages.map(data => ({ data, hash: toHex(data.slice(1, 12)) }));
  const stored = {
    groupInfo: store(groupInfo?.data ?? []),
    groupMember: store(groupMember?.data ?? []),
    groupKeys: store(groupKeys ? [groupKeys.data] : []),
  };
  // Stays null for a part that had nothing to push. Keys have no entry of their own, so confirming
  // the push covers them too.
  const confirm = (pushed: typeof groupInfo, messages: { hash: string }[]) =>
    pushed && { seqno: pushed.seqno, hashes: messages.map(({ hash }) => hash) };
  admin.metaConfirmPushed({
    groupInfo: confirm(groupInfo, stored.groupInfo),
    groupMember: confirm(groupMember, stored.groupMember),
  });
  return stored;
}
