/*
 * Guards the stored formats: it feeds saved examples to the current code and expects the known
 * content. The examples were made with fixed people and keys, which the tests rebuild from the
 * same numbers, so these inputs and the examples only work together. Messages, community posts,
 * group states and signed requests are covered in turn. A failure means that existing data or
 * other clients would no longer be understood.
 */
import { beforeAll, expect, test } from 'vitest';
import { fromHex, toBytes, toHex, toText } from '../crypto/bytes';
import { openConfig } from '../crypto/config_message';
import { verifyMemberRequest } from '../crypto/credentials';
import { ready } from '../crypto/keys';
import { MultiEncryptWrapperNode } from '../crypto/multi_encrypt';
import { verifyVersionRequest } from '../crypto/version_blinding';
import examples from '../testing/examples.json';
import { blindedKeyOf, readInboxMessage } from '../testing/inbox';
import { makePerson, type Person } from '../testing/people';
import { MetaGroupWrapperNode } from './meta_group';

/**
 * The plaintext inside the examples. Changing it or the two keys below breaks the tests, although
 * the code still works.
 */
const TEXT = 'stored example';
const SERVER_KEY = new Uint8Array(32).fill(9);
const GROUP_KEY = new Uint8Array(32).fill(77);

let alice: Person;
let bob: Person;
let group: Person;

beforeAll(async () => {
  await ready;
  [alice, bob, group] = [1, 2, 4].map(makePerson);
});

/** Users have messages, keys and dumps of earlier versions, so never change or remove these examples. */
test('reads messages that earlier versions have written', () => {
  // The hash is not part of the encrypted data. It is only handed through to the result, so any
  // string will do.
  const incoming = (name: keyof typeof examples) => [
    { envelopePayload: fromHex(examples[name]), messageHash: 'hash' },
  ];
  // Both the one-to-one and the group example have this sender and time, so one expected value
  // serves for both.
  const decoded = {
    messageHash: 'hash',
    decodedEnvelope: {
      vessaId: alice.id,
      contentPlaintextUnpadded: toBytes(TEXT),
      envelope: { timestampMs: 1_800_000_000_123 },
    },
  };
  // An unreadable message would be left out without an error. Comparing the whole list catches
  // this, because the result would then be empty.
  expect(
    MultiEncryptWrapperNode.decryptFor1o1(incoming('one-to-one'), {
      ed25519PrivateKeyHex: toHex(bob.seed),
    }),
  ).toEqual([decoded]);
  expect(
    MultiEncryptWrapperNode.decryptForGroup(incoming('group'), {
      ed25519GroupPubkeyHex: group.groupId,
      groupEncKeys: [GROUP_KEY],
    }),
  ).toEqual([decoded]);
  expect(
    MultiEncryptWrapperNode.multiDecryptEd25519({
      encoded: fromHex(examples['many recipients']),
      senderEd25519Pubkey: alice.publicKey,
      userEd25519SecretKey: bob.secretKey,
      domain: 'domain',
    }),
  ).toEqual(toBytes(TEXT));
  expect(
    MultiEncryptWrapperNode.attachmentDecrypt({
      encryptedData: fromHex(examples.attachment),
      decryptionKey: fromHex(examples['attachment key']),
    }),
  ).toEqual({ decryptedData: toBytes(TEXT) });
  expect(toText(openConfig(alice.seed, 'contacts', fromHex(examples.config))!)).toBe(TEXT);
});

test('community messages have the layout that other clients expect', () => {
  // Community members appear under a blinded key that depends on the server, so the reader needs
  // this key instead of the normal one of alice.
  const senderKey = blindedKeyOf(alice, SERVER_KEY);
  const [fresh] = MultiEncryptWrapperNode.encryptForCommunityInbox([
    {
      plaintext: toBytes(TEXT),
      sentTimestampMs: 0,
      senderEd25519Seed: alice.seed,
      communityPubkey: toHex(SERVER_KEY),
      recipientPubkey: `15${toHex(blindedKeyOf(bob, SERVER_KEY))}`,
    },
  ]).encryptedData;
  // A message made just now and a saved one go through the same reader. This shows that the layout
  // has not changed in either direction.
  const posts = [fresh, fromHex(examples['community inbox'])].map(message =>
    readInboxMessage(message, bob, senderKey, SERVER_KEY),
  );
  // The 256 zero bytes are no valid post. They get `serverId` 3, and the expected list ends at 2,
  // so they have to be skipped without hiding the others.
  posts.push(fromHex(examples['community post']), new Uint8Array(256));
  expect(
    MultiEncryptWrapperNode.decryptForCommunity(
      posts.map((contentOrEnvelope, serverId) => ({ contentOrEnvelope, serverId })),
      { nowMs: 0 },
    ),
  ).toEqual([0, 1, 2].map(serverId => ({ serverId, contentPlaintextUnpadded: toBytes(TEXT) })));
  // Reading as alice must fail, because the message was sealed for bob.
  expect(() => readInboxMessage(fresh, alice, senderKey, SERVER_KEY)).toThrow();
});

test('reads groups of earlier versions, both from the dump and from the swarm', () => {
  // The name of the example also serves as its hash. It has to pass `isHash`, or `merge` would
  // ignore the message with the keys.
  const message = (name: keyof typeof examples) => [{ data: fromHex(examples[name]), hash: name }];
  // Without the group's secret key, bob reads as an ordinary member.
  const options = {
    groupEd25519Pubkey: group.publicKey,
    groupEd25519Secretkey: null,
    userEd25519Secretkey: bob.secretKey,
  };
  const fromSwarm = new MetaGroupWrapperNode({ ...options, metaDumped: null });
  // All three kinds are passed in one call. The keys are merged first, and only then can the info
  // and the members be decrypted.
  fromSwarm.metaMerge({
    groupInfo: message('group info'),
    groupMember: message('group members'),
    groupKeys: message('group keys'),
  });
  const fromDump = new MetaGroupWrapperNode({
    ...options,
    metaDumped: fromHex(examples['group dump']),
  });
  // Both ways of loading must lead to the same state, so the same checks run on each.
  for (const member of [fromSwarm, fromDump]) {
    expect(member.infoGet()).toMatchObject({ name: TEXT, expirySeconds: 3600 });
    // The first key of a group gets generation 1, since `addNext` counts up from 0 when there is
    // no key yet.
    expect(member.keyGetCurrentGen()).toBe(1);
    expect(member.memberGet(alice.id)?.memberStatus).toBe('PROMOTION_ACCEPTED');
    // Compares the complete member, so a field that is lost or gets a new default is noticed too.
    expect(member.memberGet(bob.id)).toEqual({
      pubkeyHex: bob.id,
      name: 'Bob',
      profilePicture: { url: 'http://127.0.0.1/file/1', key: new Uint8Array(32).fill(3) },
      memberStatus: 'INVITE_SENT',
      nominatedAdmin: false,
      supplement: false,
      profileUpdatedSeconds: 1_700_000_000,
      invitedAtSeconds: 0,
    });
  }
  // Checking credentials works without the admin's secret key, which is null here.
  expect(fromSwarm.swarmVerifySubAccount(fromHex(examples.credentials))).toBe(true);
});

test('servers still accept requests that earlier versions have signed', () => {
  // The verifier takes the signed text as it is given, so it can be any text, even one that
  // doesn't mention the method.
  const request = { groupId: group.groupId, method: 'retrieve', signedText: TEXT };
  const signature = JSON.parse(examples['member request']);
  expect(verifyMemberRequest({ ...request, ...signature, isRevoked: () => false })).toBe(true);
  // The signature covers the time, method, path and body, so all four must be exactly those of the
  // saved request.
  expect(
    verifyVersionRequest(examples['version key'], fromHex(examples['version request']), {
      timestampSeconds: 1_800_000_000,
      method: 'GET',
      path: '/releases',
      body: null,
    }),
  ).toBe(true);
});
