/*
 * Runs the group factories, swarm deletion, invitations and name lookup against the network that
 * connectNetwork provides. Group requests are built by a factory, sent to a node of the group's
 * swarm and read back with retrieve, so the tests see what was really stored. One client and one
 * group serve all tests. Faults added to the network alter or fail chosen requests and are cleared
 * after each test.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { getSodiumRenderer } from '../../identity';
import { UserUtils } from '../../identity/user';
import { DURATION } from '../../util/constants';
import { NotFoundError, SnodeResponseError } from '../../util/errors';
import { fromBase64ToArray, toHex } from '../../util/string';
import { share } from '../../util/testing/share';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { UserConfigWrapperActions } from '../../webworker/wrappers/user_config';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { SnodePool } from '../nodes/snode_pool';
import { connectNetwork } from '../testing/connect_network';
import { BatchRequests } from './batch_requests';
import { SwarmDeletion } from './delete_from_swarm';
import { DeleteGroupHashesFactory } from './factories/delete_group_hashes_factory';
import { StoreGroupRequestFactory } from './factories/store_group_request_factory';
import { SnodeGroupSignature } from './signature/snode_group_signature';
import { SnodeAPIRetrieve } from './snode_api_retrieve';
import type { SnodeAPISubRequest } from './sub_requests/snode_api_sub_request';
import { createTestGroup } from './testing/test_group';
import { TNSResolve } from './tns_resolve';

const client = share(connectNetwork, 'stop');
let group: Awaited<ReturnType<typeof createTestGroup>>;

beforeAll(async () => {
  group = await createTestGroup();
});
// A fault without `times`, like the last one below, would otherwise reach into later tests.
afterEach(() => client.network.faults.clear());

async function send(unsignedSubRequests: SnodeAPISubRequest[]) {
  return BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests,
    targetNode: await SnodePool.getNodeFromSwarmOrThrow(group.groupPk),
    associatedWith: group.groupPk,
    method: 'sequence',
    timeoutMs: 5000,
  });
}

async function retrieve() {
  const { groupPk } = group;
  // The order fixes the indexes that the tests use: index 1 holds the group's messages, from
  // namespace 11.
  const namespaces = [-11, 11, 13, 14, 12].map(namespace => ({ namespace, lastHash: null }));
  const targetNode = await SnodePool.getNodeFromSwarmOrThrow(groupPk);
  const results = await SnodeAPIRetrieve.retrieveNextMessagesNoRetries(
    targetNode,
    groupPk,
    namespaces,
    client.accountId,
    ['config'],
    true,
  );
  return results.map(({ messages }) => messages.messages ?? []);
}

/**
 * The default destination is read at each call, so it works although group is still unset while
 * the module loads.
 */
const makeMessage = (
  text: string,
  createAtNetworkTimestamp: number,
  destination = group.groupPk,
) => ({
  destination,
  createAtNetworkTimestamp,
  dbMessageIdentifier: text,
  plainTextBuffer: () => new TextEncoder().encode(text),
  ttl: () => DURATION.HOURS,
});

test('group members receive messages and configuration, and only an admin can delete the messages', async () => {
  const { groupPk, admin, member } = group;
  // The member has no secret key, so these requests depend on its authData. The null is skipped,
  // and the timestamps must differ or the factory throws.
  const messages = await StoreGroupRequestFactory.makeGroupMessageSubRequest(
    [makeMessage('one', 1), null, makeMessage('two', 2)],
    member,
  );
  // The namespaces are given in reverse to show that the factory puts the keys, namespace 12,
  // first. The two ciphertexts of namespace 14 become two requests, so three entries give four.
  const config = StoreGroupRequestFactory.makeStoreGroupConfigSubRequest({
    group: admin,
    pendingConfigData: [
      { namespace: 14, ciphertexts: [Uint8Array.of(1), Uint8Array.of(2)] },
      { namespace: 13, ciphertexts: [Uint8Array.of(3)] },
      { namespace: 12, ciphertexts: [Uint8Array.of(4)] },
    ],
  });
  expect(config.map(request => request.namespace)).toEqual([12, 13, 14, 14]);
  await send([...config, ...messages]);

  const stored = await retrieve();
  // In the order of retrieve: none in -11, two messages in 11, one in 13, two in 14 and one in 12.
  expect(stored.map(({ length }) => length)).toEqual([0, 2, 1, 2, 1]);
  const opened = await MultiEncryptWrapperActions.decryptForGroup(
    stored[1].map(({ data, hash }) => ({
      envelopePayload: fromBase64ToArray(data),
      messageHash: hash,
    })),
    {
      ed25519GroupPubkeyHex: groupPk,
      groupEncKeys: await MetaGroupWrapperActions.keyGetAll(groupPk),
    },
  );
  const texts = opened.map(({ decodedEnvelope }) =>
    new TextDecoder().decode(decodedEnvelope.contentPlaintextUnpadded),
  );
  expect(texts).toEqual(['one', 'two']);

  const hashes = new Set(stored[1].map(({ hash }) => hash));
  // An empty key makes us a plain member, so the deletion returns false before a node is asked.
  // The admin's details must be put back before the next deletion.
  await UserGroupsWrapperActions.setGroup({ pubkeyHex: groupPk, secretKey: new Uint8Array() });
  expect(await SwarmDeletion.networkDeleteMessagesForGroup(hashes, groupPk)).toBe(false);
  await UserGroupsWrapperActions.setGroup(admin);
  expect(await SwarmDeletion.networkDeleteMessagesForGroup(hashes, groupPk)).toBe(true);
  expect((await retrieve())[1]).toEqual([]);
});

test("throws if a member who is no admin stores a group's configuration or deletes its messages", async () => {
  const { admin, member } = group;
  const make = StoreGroupRequestFactory.makeGroupMessageSubRequest;
  expect(await make([null, undefined], admin)).toEqual([]);
  await expect(make([makeMessage('a', 1), makeMessage('b', 1)], admin)).rejects.toThrow(
    'having the same timestamp',
  );
  const elsewhere = makeMessage('b', 2, `03${'ab'.repeat(32)}`);
  await expect(make([makeMessage('a', 1), elsewhere], admin)).rejects.toThrow(
    'not all messages are for the same destination',
  );

  const pendingConfigData = [{ namespace: 12, ciphertexts: [Uint8Array.of(1)] }];
  // These factories throw at once instead of returning a promise, so each call is wrapped in a
  // function for toThrow. They get some data, because without any they return before they look for
  // the key.
  const asMember = [
    () =>
      StoreGroupRequestFactory.makeStoreGroupConfigSubRequest({ group: member, pendingConfigData }),
    () =>
      StoreGroupRequestFactory.makeStoreGroupKeysSubRequest({
        group: member,
        encryptedSupplementKeys: Uint8Array.of(1),
      }),
    () =>
      DeleteGroupHashesFactory.makeGroupHashesToDeleteSubRequest({
        group: member,
        messagesHashes: new Set(['hash']),
      }),
  ];
  for (const attempt of asMember) {
    expect(attempt).toThrow('not empty but we do not have the secretKey');
  }
});

test("an invitation contains signed credentials, and a promotion contains the seed of the group's key", async () => {
  const { groupPk, secretKey, memberId } = group;
  await UserConfigWrapperActions.init(
    (await UserUtils.getUserED25519KeyPairBytes()).privKeyBytes,
    null,
  );
  const rights = { groupPk, secretKey, groupName: 'Friends', member: memberId };
  const invitation = await SnodeGroupSignature.getGroupInviteMessage(rights);
  const { memberAuthData, adminSignature, createAtNetworkTimestamp } = invitation;
  expect(await MetaGroupWrapperActions.swarmVerifySubAccount(groupPk, memberAuthData)).toBe(true);
  const sodium = await getSodiumRenderer();
  const text = `INVITE${memberId}${createAtNetworkTimestamp}`;
  // An Ed25519 secret key in libsodium has 64 bytes, the seed and then the public key, so
  // slice(32) gives the key to verify with.
  expect(sodium.crypto_sign_verify_detached(adminSignature, text, secretKey.slice(32))).toBe(true);

  const { groupIdentitySeed } = await SnodeGroupSignature.getGroupPromoteMessage(rights);
  // Deriving the key pair again proves that the seed is the group's own: 03 and the public key in
  // hex must give the group's id.
  const { publicKey } = sodium.crypto_sign_seed_keypair(groupIdentitySeed);
  expect(`03${toHex(publicKey)}`).toBe(groupPk);

  const toUs = { ...rights, member: UserUtils.getOurPubKeyStrFromCache() as typeof memberId };
  await expect(SnodeGroupSignature.getGroupInviteMessage(toUs)).rejects.toThrow('invite ourselves');
  await expect(SnodeGroupSignature.getGroupPromoteMessage(toUs)).rejects.toThrow(
    'promote ourselves',
  );
});

test('resolves a name correctly although one node lies', async () => {
  const { names, faults } = client.network;
  const accountId = `05${'cd'.repeat(32)}`;
  names.register('amaka', accountId);
  const resolve = TNSResolve.getVessaIDForTnsName;
  expect(await resolve('Amaka')).toBe(accountId);
  // Just one request gets the wrong value, so the lookup must not rely on a single answer.
  faults.add({ on: 'tavreld_request', times: 1, change: () => ({ result: { value: 'AAAA' } }) });
  expect(await resolve('amaka')).toBe(accountId);
  faults.add({ on: 'tavreld_request', times: 1, status: 500 });
  expect(await resolve('amaka')).toBe(accountId);
  await expect(resolve('nobody')).rejects.toThrow(NotFoundError);
  // Without `times` this also hits repeated requests, so it has to come after the other lookups.
  // The error must differ from the one for an unknown name, because failing nodes do not show that
  // a name is missing.
  faults.add({ on: 'tavreld_request', status: 400 });
  await expect(resolve('amaka')).rejects.toThrow(SnodeResponseError);

  // With the g flag, a RegExp remembers where its last match ended. A shared one could start the
  // second text at index 5, after the five letters of the first, and miss it, so each call makes a
  // new one.
  const isName = (text: string) => new RegExp(TNSResolve.tnsNameRegex, 'g').test(text);
  expect(['amaka', 'a-b_c', 'A', '-a', 'a b', '', accountId].map(isName)).toEqual([
    true,
    true,
    true,
    false,
    false,
    false,
    false,
  ]);
});
