/*
 * Sends batches of storage requests to the nodes of a test network and checks the status codes,
 * errors and clock corrections that come back. Most tests go through `ask`, which picks a node,
 * sends one batch and returns one code for each result. Tests cause failures by adding faults to
 * the network, and these are cleared after each test, as is the learned network time. The client,
 * the group and the collected log lines are shared by the tests. The order therefore matters: the
 * test about logs reads lines that the table of accepted requests has produced before it.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { SlowLine } from '../../../devnet/slow_line';
import type { PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import {
  defaultBooleanFeatureFlags,
  defaultDataFeatureFlags,
} from '../../util/default_feature_flags';
import { installFeatureFlags, setFeatureFlag } from '../../util/feature_flags';
import { cleanArgs, setLogAtLevel } from '../../util/logger';
import { share } from '../../util/testing/share';
import { CLOCK_OUT_OF_SYNC_MESSAGE_ERROR } from '../network_errors';
import type { Snode } from '../nodes/snode';
import { SnodePool } from '../nodes/snode_pool';
import { connectNetwork } from '../testing/connect_network';
import { askForNetworkTime, BatchRequests } from './batch_requests';
import { SnodeNamespaces } from './namespaces';
import { NetworkTime } from './network_time';
import { SnodeAPIRevoke } from './snode_api_revoke';
import * as deletions from './sub_requests/delete';
import * as expiries from './sub_requests/expire';
import * as network from './sub_requests/network';
import { RetrieveGroupSubRequest, RetrieveUserSubRequest } from './sub_requests/retrieve';
import type { SnodeAPISubRequest } from './sub_requests/snode_api_sub_request';
import * as stores from './sub_requests/store';
import { createTestGroup } from './testing/test_group';

/**
 * Filled from `beforeAll` on and not emptied between tests, so that a later test can search what
 * earlier ones have logged.
 */
const lines: string[] = [];
const client = share(connectNetwork, 'stop');
/**
 * Assigned in `beforeAll`, as is `group`, so code that runs while the module loads must not read
 * either of them.
 */
let us: PubkeyType;
let group: Awaited<ReturnType<typeof createTestGroup>>;

beforeAll(async () => {
  us = client.accountId as PubkeyType;
  group = await createTestGroup();
  const flags = { ...defaultBooleanFeatureFlags, debugBuiltSnodeRequests: true };
  installFeatureFlags(flags, { ...defaultDataFeatureFlags });
  // Keeps the text that `cleanArgs` returns, not the raw arguments, so the test about logs judges
  // the cleaned form.
  setLogAtLevel((_, ...args) => lines.push(cleanArgs(args)));
});
// Faults added without `times` and a changed `Date.now` would otherwise reach the next test. The
// time is reset too, because a test that corrects our clock by five minutes would shift the
// timestamps of those after it.
afterEach(() => {
  vi.restoreAllMocks();
  client.network.faults.clear();
  NetworkTime.reset();
});

/**
 * Sends all requests as one batch to one node. The first request decides the swarm, so the list
 * must not be empty and its requests must suit the same node.
 */
async function ask(
  unsignedSubRequests: SnodeAPISubRequest[],
  { allow401s = false, at }: { allow401s?: boolean; at?: Snode } = {},
) {
  // A destination of 66 characters is taken as the key of an account or group, whose swarm then
  // supplies the node. With any other length, the node comes from our own swarm, while
  // `associatedWith` still receives the destination unchanged.
  const swarmKey = unsignedSubRequests[0].destination;
  const results = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests,
    targetNode:
      at ?? (await SnodePool.getNodeFromSwarmOrThrow(swarmKey.length === 66 ? swarmKey : us)),
    associatedWith: swarmKey,
    allow401s,
    method: 'batch',
    timeoutMs: 5000,
  });
  return results.map(({ code }) => code);
}

/**
 * `getNow` is passed as a function, so this object, built once at loading, doesn't fix a time for
 * the requests that use it.
 */
const item = { encryptedData: Uint8Array.of(1), ttlMs: 60_000, getNow: NetworkTime.now };
const message = { ...item, dbMessageIdentifier: 'id', createdAtNetworkTimestamp: 1 };
const all = { last_hash: '', max_size: -1 };
const messagesHashes = ['some hash'];
/**
 * A function, so that the expiry is a day after the moment when a test builds its request, not
 * after the loading of the module.
 */
const newExpiry = (shortenOrExtend: 'extend' | 'shorten' | '') => ({
  messagesHashes,
  expiryMs: Date.now() + DURATION.DAYS,
  shortenOrExtend,
});
/**
 * The order matters: -11 comes first because the test about removed members expects the only 200
 * in the first place.
 */
const groupNamespaces = [-11, 11, 13, 14, 12] as const;
const retrieveFromGroup = (groupDetailsNeededForSignature: typeof group.admin) =>
  groupNamespaces.map(
    namespace => new RetrieveGroupSubRequest({ namespace, ...all, groupDetailsNeededForSignature }),
  );

/**
 * The lists are wrapped in functions because `test.each` reads this table while the module loads,
 * when `us` and `group` are still unset. Each list is sent as one batch, so it must stay within
 * the limit of 20 requests. The longest, for our own account, has 14.
 */
const kinds: Array<[string, () => SnodeAPISubRequest[]]> = [
  [
    'our own account',
    () => [
      ...([0, 2, 3, 4, 5] as const).map(
        namespace => new RetrieveUserSubRequest({ namespace, ...all }),
      ),
      new stores.StoreUserMessageSubRequest({ ...message, destination: us, plainTextBuffer: null }),
      new stores.StoreUserConfigSubRequest({ ...item, namespace: SnodeNamespaces.UserProfile }),
      new expiries.UpdateExpiryOnNodeUserSubRequest(newExpiry('')),
      new expiries.UpdateExpiryOnNodeUserSubRequest(newExpiry('extend')),
      new expiries.UpdateExpiryOnNodeUserSubRequest(newExpiry('shorten')),
      new expiries.GetExpiriesFromNodeSubRequest({ messagesHashes, getNow: NetworkTime.now }),
      new deletions.DeleteHashesFromUserNodeSubRequest({ messagesHashes }),
      new deletions.DeleteAllFromUserNodeSubRequest(),
      new network.SwarmForSubRequest(us),
    ],
  ],
  [
    'a group, as its admin',
    () => [
      ...retrieveFromGroup(group.admin),
      new stores.StoreGroupKeysSubRequest({ ...item, ...group }),
      new stores.StoreGroupInfoSubRequest({ ...item, ...group }),
      new stores.StoreGroupMembersSubRequest({ ...item, ...group }),
      new stores.StoreGroupRevokedRetrievableSubRequest({ ...item, ...group }),
      new stores.StoreGroupMessageSubRequest({ ...message, ...group, authData: Uint8Array.of(1) }),
      new expiries.UpdateExpiryOnNodeGroupSubRequest({
        ...newExpiry('extend'),
        groupDetailsNeededForSignature: group.admin,
      }),
      new deletions.DeleteHashesFromGroupNodeSubRequest({ messagesHashes, ...group }),
      new deletions.DeleteAllFromGroupMsgNodeSubRequest(group),
    ],
  ],
  [
    'a group, as a member',
    () => [
      ...retrieveFromGroup(group.member),
      new stores.StoreGroupMessageSubRequest({
        ...message,
        ...group.member,
        groupPk: group.groupPk,
      }),
      new expiries.UpdateExpiryOnNodeGroupSubRequest({
        ...newExpiry(''),
        groupDetailsNeededForSignature: group.member,
      }),
    ],
  ],
  [
    'any node',
    () => [
      new network.GetServiceNodesSubRequest(),
      new network.TnsResolveSubRequest('hash'),
      new network.NetworkTimeSubRequest(),
    ],
  ],
];

test.each(kinds)('nodes accept our requests to %s', async (_, makeRequests) => {
  // Built once, so that the expected list has exactly as many codes as requests were sent, for
  // example 14 times 200 for our own account.
  const requests = makeRequests();
  expect(await ask(requests)).toEqual(requests.map(() => 200));
});

// Needs the table test for our own account to have run before, since its batch contains the
// `get_expiries` request.
test('leaves out keys and signatures when it logs requests for developers', () => {
  const shown = lines.filter(line => line.startsWith('signSubRequests')).join();
  // Proves that request lines were collected at all. Without it, the next check would also pass on
  // an empty text.
  expect(shown).toContain('"method":"get_expiries"');
  // `data` is matched with its quotes, so only a field of that name counts, while the other words
  // are refused anywhere, even inside `pubkey_ed25519`.
  expect(shown).not.toMatch(/signature|pubkey|member_key|"data"/);
});

test('removed group members can read only the message about their removal, until they are invited again', async () => {
  const { groupPk, secretKey, member, memberToken: tokenToRevokeHex } = group;
  const revokeChanges = [{ action: 'revoke_subaccount' as const, tokenToRevokeHex }];
  const unrevokeChanges = [{ action: 'unrevoke_subaccount' as const, tokenToRevokeHex }];
  // Both requests are built in one call but sent separately below, so that the member's access can
  // be tried between them.
  const { revokeSubRequest, unrevokeSubRequest } = await SnodeAPIRevoke.getRevokeSubaccountParams(
    groupPk,
    secretKey,
    { revokeChanges, unrevokeChanges },
  );
  expect(await ask([revokeSubRequest!])).toEqual([200]);
  const retrieves = retrieveFromGroup(member);
  // With `allow401s`, refusals come back as codes. The first place belongs to namespace -11, the
  // one that a removed member can still read.
  expect(await ask(retrieves, { allow401s: true })).toEqual([200, 401, 401, 401, 401]);
  // The same requests without `allow401s`: a single 401 now rejects the whole batch, although its
  // first result is a success.
  await expect(ask(retrieves)).rejects.toThrow('Got 401 status code');
  // Besides testing the new invitation, this gives the member of the shared group its access back.
  expect(await ask([unrevokeSubRequest!])).toEqual([200]);
  expect(await ask(retrieves)).toEqual([200, 200, 200, 200, 200]);
});

test('throws if more than 20 requests are to be sent to a node at once', async () => {
  const make = (length: number) =>
    Array.from({ length }, () => new RetrieveUserSubRequest({ namespace: 0, ...all }));
  // Exactly 20 is still allowed; 21 is the first count that fails.
  expect(await ask(make(20))).toHaveLength(20);
  // Remembers how many requests have reached the network. The same count after the error shows
  // that the batch of 21 was refused before sending.
  const { length } = client.network.requests;
  await expect(ask(make(21))).rejects.toThrow(
    'batch subRequests count cannot be more than 20. Got 21',
  );
  expect(client.network.requests).toHaveLength(length);
});

test('if a node rejects a request because our clock is wrong, corrects the time for the next requests', async () => {
  // Names no node, so the network as a whole disagrees with our clock. Five minutes is well beyond
  // the minute for which nodes accept a signed timestamp.
  client.network.faults.add({ skewMs: 5 * DURATION.MINUTES });
  const request = new RetrieveUserSubRequest({ namespace: 0, ...all });
  await expect(ask([request])).rejects.toThrow(CLOCK_OUT_OF_SYNC_MESSAGE_ERROR);
  // The same request object succeeds now, because the failed attempt has corrected the network
  // time from which the new signature takes its timestamp.
  expect(await ask([request])).toEqual([200]);
});

test('keeps our time if the answers of nodes arrive slowly', async () => {
  // The end of each answer arrives a second after its beginning.
  client.network.faults.add({ line: new SlowLine(10) });
  expect(await askForNetworkTime()).toBe(true);
  // An offset of 0 is also what an unknown time gives, so `isKnown` must be checked with it to
  // show that the answers were used.
  expect([NetworkTime.isKnown(), NetworkTime.getLatestTimestampOffset()]).toEqual([true, 0]);
});

test('ignores the time in answers if the computer has slept before reading them', async () => {
  // Taken before the spy is installed. If the mock called `Date.now` itself, it would call itself
  // without end.
  const { now } = Date;
  let hasSlept = false;
  vi.spyOn(Date, 'now').mockImplementation(() => now() + (hasSlept ? DURATION.HOURS : 0));
  // Runs when a node answers `info` and returns the answer unchanged. Our clock thus jumps by an
  // hour between sending the request and reading the answer.
  const fallAsleep = (answer: object) => {
    hasSlept = true;
    return answer;
  };
  client.network.faults.add({ on: 'info', change: fallAsleep });
  await askForNetworkTime();
  expect([NetworkTime.isKnown(), NetworkTime.getLatestTimestampOffset()]).toEqual([false, 0]);
});

test("keeps our time if a node rejects it because the node's own clock is wrong", async () => {
  const [wrong, right] = client.network.swarmOf(us);
  // Only this node is wrong, unlike in the test above where the fault names no node, so its
  // refusal must not move our time.
  client.network.faults.add({ at: wrong.key, skewMs: -5 * DURATION.HOURS });
  const request = new RetrieveUserSubRequest({ namespace: 0, ...all });
  const refused = ask([request], { at: wrong.snode });
  await expect(refused).rejects.toThrow('Retry this request. Status: 406');
  // Had we adopted the node's time, the difference would be about 18,000,000 ms instead of less
  // than 1,000.
  expect(Math.abs(NetworkTime.now() - Date.now())).toBeLessThan(DURATION.SECONDS);
  expect(await ask([request], { at: right.snode })).toEqual([200]);
});

test('a batch request rejects if one of its results shows that the node failed', async () => {
  const requests = [
    new RetrieveUserSubRequest({ namespace: 2, ...all }),
    new deletions.DeleteHashesFromUserNodeSubRequest({ messagesHashes }),
  ];
  const { faults } = client.network;
  // `times: 1` uses the fault up in the next batch, so each of the three steps meets only its own
  // fault. A 400 for one request is returned as its code, whereas a 500 or an empty list of
  // results rejects the whole batch.
  faults.add({ on: 'delete', status: 400, times: 1 });
  expect(await ask(requests)).toEqual([200, 400]);
  faults.add({ on: 'delete', status: 500, times: 1 });
  await expect(ask(requests)).rejects.toThrow('Bad Path handled. Retry this request. Status: 500');
  faults.add({ on: 'storage', status: 200, body: { results: [] }, times: 1 });
  await expect(ask(requests)).rejects.toThrow('decodeBatchRequest results an empty array');
});

test('can send requests without onion paths for debugging', async () => {
  const request = new RetrieveUserSubRequest({ namespace: 0, ...all });
  setFeatureFlag('disableOnionRequests', true);
  // The flag is global, so it must be turned off even if an expectation fails; otherwise later
  // tests would also send directly.
  try {
    expect(await ask([request])).toEqual([200]);
    expect(client.network.requests.at(-1)).toMatchObject({ what: 'batch', isDirect: true });
    client.network.faults.add({ on: 'storage', status: 500 });
    await expect(ask([request])).rejects.toThrow('500 Error: Vorn_rpc error');
  } finally {
    setFeatureFlag('disableOnionRequests', false);
  }
});

test('throws for requests with missing keys or a wrong receiver, before anything is sent', () => {
  const none = { messagesHashes: [] };
  const { groupPk, secretKey } = group;
  const nobody = { secretKey: null, authData: null };
  // Each case is a function because the constructors themselves throw. Building the requests in
  // the table would end the test before the first check.
  const cases: Array<[make: () => unknown, reason: string]> = [
    [
      () => new stores.StoreGroupInfoSubRequest({ ...item, groupPk, ...nobody }),
      'needs secretKey to be set',
    ],
    [
      () => new stores.StoreGroupInfoSubRequest({ ...item, groupPk: us, secretKey }),
      'required a 03 pubkey',
    ],
    [
      () => new stores.StoreGroupMessageSubRequest({ ...message, groupPk, ...nobody }),
      'needs either authData or secretKey',
    ],
    [
      () =>
        new stores.StoreUserConfigSubRequest({
          ...item,
          namespace: 2,
          encryptedData: new Uint8Array(),
        }),
      'cannot be empty',
    ],
    [() => new deletions.DeleteHashesFromUserNodeSubRequest(none), 'empty list of messageHashes'],
    [
      () => new deletions.DeleteAllFromGroupMsgNodeSubRequest({ groupPk, secretKey: null }),
      'needs an adminSecretKey',
    ],
    [
      () => new deletions.DeleteAllFromGroupNodeSubRequest({ groupPk, secretKey }),
      'only be used on non-production build',
    ],
  ];
  for (const [make, reason] of cases) {
    // `make` is passed uncalled, so that `expect` can catch its error. The reason needs to be only
    // a part of the message.
    expect(make).toThrow(reason);
  }
});

test('requests for a group store its encryption keys first, then its other data, and retrieve messages last', () => {
  const orders = [
    new RetrieveGroupSubRequest({
      namespace: 12,
      ...all,
      groupDetailsNeededForSignature: group.admin,
    }),
    new stores.StoreGroupInfoSubRequest({ ...item, ...group }),
    new stores.StoreGroupKeysSubRequest({ ...item, ...group }),
  ].map(request => request.requestOrder());
  // Smaller numbers go first: the keys have -10, the group's info 0 and the retrieval 10, although
  // the list above names them in the opposite order.
  expect(orders).toEqual([10, 0, -10]);
});
