/*
 * Runs the storage requests of one account against a test network whose nodes can be told to fail,
 * lie or answer slowly. Before each test, `store` puts three messages and one configuration into
 * the swarm and keeps their hashes, which the tests then retrieve, expire or delete. Tests add
 * faults to `client.network.faults` and compare the results with what honest nodes hold, or count
 * the requests that arrived. The client, its faults and the time-outs are shared, so the cleanup
 * after each test must restore them.
 */
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { SlowLine } from '../../../devnet/slow_line';
import type { PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { share } from '../../util/testing/share';
import { networkTimings } from '../network_timings';
import type { Snode } from '../nodes/snode';
import { SnodePool } from '../nodes/snode_pool';
import { publishIsOnline } from '../onions/network_status';
import { connectNetwork } from '../testing/connect_network';
import { askSwarm } from './ask_swarm';
import { BatchRequests } from './batch_requests';
import { ConfigTtlExtensionThrottle } from './config_ttl_extension_throttle';
import { SwarmDeletion } from './delete_from_swarm';
import { expireMessagesOnSnode } from './expire_request';
import { getExpiriesFromSnode } from './get_expiries_request';
import { NetworkTime } from './network_time';
import { SnodeAPIRetrieve } from './snode_api_retrieve';
import { StoreUserConfigSubRequest, StoreUserMessageSubRequest } from './sub_requests/store';

const TTL = 14 * DURATION.DAYS;

const client = share(connectNetwork, 'stop');
let us: PubkeyType;
/**
 * Holds the hashes in the order of storing: three messages of namespace 0, then the configuration
 * of namespace 2 at index 3.
 */
let hashes: string[];

beforeAll(async () => {
  us = client.accountId as PubkeyType;
});
beforeEach(async () => {
  hashes = await store([1, 2, 3].map(number => Uint8Array.of(number)));
});
afterEach(async () => {
  // Faults go first, since one that spoils `delete_all` would also hit the deletion below. The
  // time-out is shared too, and would stay at one second after the test of the slow connection.
  client.network.faults.clear();
  networkTimings.retrieveTimeout = 10_000;
  await SwarmDeletion.forceNetworkDeletion();
});

const common = { ttlMs: TTL, getNow: NetworkTime.now };

/** Stores these messages and the configuration, and returns their hashes. */
async function store(messages: Uint8Array[], config = Uint8Array.of(1)): Promise<string[]> {
  // The index of each message serves as its creation time: 0, 1, 2 and so on. The configuration is
  // sent last, so its hash ends the returned list.
  const results = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: [
      ...messages.map(
        (encryptedData, createdAtNetworkTimestamp) =>
          new StoreUserMessageSubRequest({
            ...common,
            destination: us,
            encryptedData,
            plainTextBuffer: null,
            dbMessageIdentifier: null,
            createdAtNetworkTimestamp,
          }),
      ),
      new StoreUserConfigSubRequest({ ...common, namespace: 2, encryptedData: config }),
    ],
    targetNode: await SnodePool.getNodeFromSwarmOrThrow(us),
    associatedWith: us,
    method: 'sequence',
    timeoutMs: 5000,
  });
  return results.map(({ body }) => body.hash as string);
}

/**
 * `lastHash` applies to namespace 0 only. Namespace 2 is read from the start each time, so the
 * configuration is returned again by each successful call.
 */
async function retrieve(lastHash: string | null, configHashesToBump: string[] | null = null) {
  const results = await SnodeAPIRetrieve.retrieveNextMessagesNoRetries(
    await SnodePool.getNodeFromSwarmOrThrow(us),
    us,
    [
      { namespace: 0, lastHash },
      { namespace: 2, lastHash: null },
    ],
    us,
    configHashesToBump,
    false,
  );
  // Gives one list of hashes for each namespace, in the order asked: messages first, then
  // configuration.
  return results.map(({ messages }) => messages.messages?.map(({ hash }) => hash));
}

/**
 * Counts the single requests inside batches, not the batches themselves. Entries without a list of
 * requests add nothing.
 */
const countRequests = (method: string) =>
  client.network.requests
    .flatMap(({ requests }) => requests ?? [])
    .filter(request => request.method === method).length;

test('after each failure, asks another node of the swarm', async () => {
  for (let round = 0; round < 3; round++) {
    // A set counts a node once however often it is asked, so a size of 4 proves that four
    // different nodes were tried. Later rounds show that earlier failures leave enough nodes to
    // ask.
    const asked = new Set<string>();
    const refuse = async ({ pubkey_ed25519 }: Snode) => {
      asked.add(pubkey_ed25519);
      throw new Error('refused');
    };
    await expect(askSwarm(us, 'test', refuse)).rejects.toThrow('refused');
    expect(asked.size).toBe(4);
  }
});

test('retrieves the new messages of each namespace', async () => {
  const [first, second, third, config] = hashes;
  expect(await retrieve(null)).toEqual([[first, second, third], [config]]);
  expect(await retrieve(second)).toEqual([[third], [config]]);
  // The fault strikes once, so a second attempt would succeed. The rejection shows that this call
  // makes none.
  client.network.faults.add({ on: 'retrieve', status: 400, times: 1 });
  await expect(retrieve(null)).rejects.toThrow('retrieve result is not 200');
});

test('retrieves many messages over a slow connection', async () => {
  const stored = await store(Array.from({ length: 8 }, (_, i) => new Uint8Array(50_000).fill(i)));
  // An answer with all of them would take two seconds, which is longer than the time-out.
  client.network.faults.add({ line: new SlowLine(350) });
  networkTimings.retrieveTimeout = 1000;
  // Starts with the three small messages that are already known, so there is a last hash to
  // continue from even if the first poll fails.
  const received = hashes.slice(0, 3);
  // 11 is these three plus the eight large ones. The limit of 50 polls ends the test if no
  // progress is made.
  for (let polls = 0; polls < 50 && received.length < 11; polls++) {
    // A poll that times out counts as empty, and the next one continues from the same hash.
    const [messages] = await retrieve(received.at(-1)!).catch(() => []);
    received.push(...(messages ?? []));
  }
  // `store` also returns the hash of a configuration as its ninth result, which is cut off here.
  // The comparison fails for duplicates and a wrong order too.
  expect(received.slice(3)).toEqual(stored.slice(0, 8));
});

test('while polling, extends the expiry of our configuration on the network, at most once an hour', async () => {
  const config = hashes[3];
  const readExpiry = async () =>
    (await getExpiriesFromSnode({ messagesHashes: [config] }))[0].fetchedExpiry;
  // The first extension fails. The poll must still return its messages, and the expiry must stay
  // within the original 14 days.
  client.network.faults.add({ on: 'expire', status: 400, times: 1 });
  expect(await retrieve(null, [config])).toEqual([hashes.slice(0, 3), [config]]);
  expect(await readExpiry()).toBeLessThan(Date.now() + TTL + 1);
  // Counted after the failed attempt. One more request in three polls means that the failure did
  // not start the pause of an hour, but the success did.
  const before = countRequests('expire');
  for (let poll = 0; poll < 3; poll++) await retrieve(null, [config]);
  expect(await readExpiry()).toBeGreaterThan(Date.now() + 29 * DURATION.DAYS);
  expect(countRequests('expire')).toBe(before + 1);

  const now = Date.now();
  // Half an hour later is too early and two hours later is due. A time before the last extension
  // is due as well, so a clock that was set back does not hold up extensions.
  const isDueIn = (ms: number) => ConfigTtlExtensionThrottle.isDue(us, now + ms);
  expect([30 * DURATION.MINUTES, 2 * DURATION.HOURS, -DURATION.DAYS].map(isDueIn)).toEqual([
    false,
    true,
    true,
  ]);
});

test('shortens the expiry of messages on the network, and treats missing messages as expired', async () => {
  const readAt = Date.now();
  // Each timer belongs to the hash at the same index. The third is longer than the 14 days for
  // which the message is stored, and the last is for a hash that no node has.
  const timers = [DURATION.HOURS, DURATION.HOURS, 30 * DURATION.DAYS, DURATION.HOURS];
  const messagesHashes = [...hashes.slice(0, 3), 'gone'];
  const updated = await expireMessagesOnSnode(
    timers.map((expireTimerMs, index) => ({
      messageHash: messagesHashes[index],
      expireTimerMs,
      readAt,
    })),
    { shortenOrExtend: 'shorten' },
  );
  const expiries = new Map(
    updated.map(({ messageHash, updatedExpiryMs }) => [messageHash, updatedExpiryMs - readAt]),
  );
  const [first, second, third] = hashes;
  expect(expiries.get(first)).toBe(DURATION.HOURS);
  expect(expiries.get(second)).toBe(DURATION.HOURS);
  // This message already expires before the requested time, so its expiry stays the same.
  expect(expiries.get(third)).toBeLessThanOrEqual(TTL);
  // The message was stored shortly before `readAt`, so its remaining time is slightly less than 14
  // days. A minute allows for that delay.
  expect(expiries.get(third)).toBeGreaterThan(TTL - DURATION.MINUTES);
  expect(expiries.get('gone')).toBeLessThan(DURATION.MINUTES);

  const fetched = await getExpiriesFromSnode({ messagesHashes });
  // One minute separates the cases: the stored messages have an hour or almost 14 days left, while
  // the missing one counts as expired at about the present time.
  const stillKnown = fetched.map(({ fetchedExpiry }) => fetchedExpiry > readAt + DURATION.MINUTES);
  expect(stillKnown).toEqual([true, true, true, false]);
});

test('does not treat a message as deleted if only one node says so', async () => {
  const { faults } = client.network;
  // `readAt` is set once for the whole loop, so the limit of 59 minutes below leaves one minute
  // for the checks of all nodes.
  const inAnHour = hashes
    .slice(0, 3)
    .map(messageHash => ({ messageHash, expireTimerMs: DURATION.HOURS, readAt: Date.now() }));
  const expectAllKept = async () => {
    const options = { shortenOrExtend: 'shorten' } as const;
    const updated = await expireMessagesOnSnode(inAnHour, options);
    const fetched = await getExpiriesFromSnode({ messagesHashes: hashes });
    const expiries = [
      ...updated.map(({ updatedExpiryMs }) => updatedExpiryMs),
      ...fetched.map(({ fetchedExpiry }) => fetchedExpiry),
    ];
    // Three updated messages plus four fetched hashes, as the configuration is fetched too. A
    // message wrongly taken for deleted would have an expiry near the present and fail the next
    // check.
    expect(expiries).toHaveLength(7);
    expect(Math.min(...expiries)).toBeGreaterThan(Date.now() + 59 * DURATION.MINUTES);
  };
  // Each node of the swarm takes a turn as the faulty one, so the result does not depend on which
  // node the client happens to ask.
  for (const { key } of client.network.swarmOf(us)) {
    faults.clear();
    faults.add({ at: key, withhold: 'all' });
    await expectAllKept();
    // A node returns the answers of the whole swarm. This one leaves out those of the other nodes.
    const keepOwn = ({ swarm }: { swarm: object }) => ({
      swarm: Object.fromEntries(Object.entries(swarm).filter(([node]) => node === key)),
    });
    faults.add({ at: key, on: 'expire', change: keepOwn });
    await expectAllKept();
  }
  // Answers with wrong signatures are ignored.
  faults.add({ on: 'expire', badSignatures: 'all' });
  // Without a valid confirmation the result is empty. The messages are not reported as expired.
  expect(await expireMessagesOnSnode(inAnHour, { shortenOrExtend: 'shorten' })).toEqual([]);
});

test('does not let a message disappear early if only one node says so', async () => {
  const { faults, swarmOf } = client.network;
  const [messageHash] = hashes;
  const [liar] = swarmOf(us);
  const [expireTimerMs, readAt] = [DURATION.HOURS, Date.now()];
  const expiry = readAt + expireTimerMs;
  // Signs the account, the new expiry, the requested hash, and then the `unchanged` entry as hash
  // and expiry 1. This matches the lie below, so the signature gives no reason to reject it, and
  // only the other nodes can contradict it.
  const signature = liar.sign(`${us}${expiry}${messageHash}${messageHash}1`);
  const lie = { [liar.key]: { updated: [], unchanged: { [messageHash]: 1 }, expiry, signature } };
  const expectKept = async () => {
    const details = [{ messageHash, expireTimerMs, readAt }];
    expect(await expireMessagesOnSnode(details, { shortenOrExtend: 'shorten' })).toEqual([
      { messageHash, updatedExpiryMs: expiry },
    ]);
    const [{ fetchedExpiry }] = await getExpiriesFromSnode({ messagesHashes: [messageHash] });
    expect(fetchedExpiry).toBe(expiry);
  };
  // The first spread puts the liar's entry at the front, since a key keeps its first position. The
  // last one writes the lie over the honest entry that `swarm` may contain.
  faults.add({ on: 'expire', change: ({ swarm }) => ({ swarm: { ...lie, ...swarm, ...lie } }) });
  faults.add({ on: 'get_expiries', times: 1, change: () => ({ expiries: { [messageHash]: 1 } }) });
  await expectKept();
  faults.clear();
  // Here the first answer holds nothing but the lie, so the client needs another answer to learn
  // the right expiry.
  faults.add({ on: 'expire', times: 1, change: () => ({ swarm: lie }) });
  await expectKept();
});

test('changes the expiry of many messages, and splits them into several network calls', async () => {
  const before = countRequests('expire');
  // The timers differ by a millisecond each, so no two messages share an expiry, and 45 requests
  // are expected. None of these hashes is stored, yet each gets a result.
  const details = Array.from({ length: 45 }, (_, index) => ({
    messageHash: `hash ${index}`,
    expireTimerMs: DURATION.HOURS + index,
    readAt: Date.now(),
  }));
  const updated = await expireMessagesOnSnode(details, { shortenOrExtend: '' });
  expect(updated).toHaveLength(45);
  expect(countRequests('expire')).toBe(before + 45);
  // An empty list is an error, not a call without effect.
  const nothing = expireMessagesOnSnode([], { shortenOrExtend: '' });
  await expect(nothing).rejects.toThrow('Failed to build expire request');
});

test('reports messages as deleted once every node of our swarm has signed the deletion', async () => {
  const [first, second, third, config] = hashes;
  const remove = (...messages: string[]) =>
    SwarmDeletion.networkDeleteMessageOurSwarm(new Set(messages), us);
  expect(await remove(second, first)).toBe(true);
  expect(await retrieve(null)).toEqual([[third], [config]]);
  const [node] = client.network.swarmOf(us);
  // One node without a valid signature is enough for the result to be false.
  client.network.faults.add({ at: node.key, on: 'delete', badSignatures: 'own' });
  expect(await remove(third)).toBe(false);

  // From here on no request may be sent: an empty set succeeds at once, an aborted signal gives
  // false, and another account is refused.
  const { length } = client.network.requests;
  expect(await remove()).toBe(true);
  const stopped = AbortSignal.abort();
  expect(await SwarmDeletion.networkDeleteMessageOurSwarm(new Set(hashes), us, stopped)).toBe(
    false,
  );
  const other = `05${'ab'.repeat(32)}`;
  await expect(SwarmDeletion.networkDeleteMessageOurSwarm(new Set(hashes), other)).rejects.toThrow(
    'can only for our own swarm',
  );
  expect(client.network.requests).toHaveLength(length);
});

test('when deleting messages or changing their expiry, ignores confirmations of nodes outside our swarm', async () => {
  const { nodes, faults, swarmOf } = client.network;
  const strangers = nodes.filter(node => !swarmOf(us).includes(node)).slice(0, 2);
  const forge = (on: string, entry: object, text: string) => {
    // Each stranger signs with its own key, so the signatures are genuine and only membership of
    // the swarm can decide.
    const entries = strangers.map(node => [node.key, { ...entry, signature: node.sign(text) }]);
    faults.add({ on, change: () => ({ swarm: Object.fromEntries(entries) }) });
  };
  const [messageHash] = hashes;
  // `deleted` is empty, so no further hash follows the requested one in the signed text.
  forge('delete', { deleted: [] }, us + messageHash);
  expect(await SwarmDeletion.networkDeleteMessageOurSwarm(new Set([messageHash]), us)).toBe(false);

  const [expireTimerMs, readAt] = [DURATION.HOURS, Date.now()];
  const expiry = readAt + expireTimerMs;
  forge('expire', { updated: [], expiry }, us + expiry + messageHash);
  const details = [{ messageHash, expireTimerMs, readAt }];
  expect(await expireMessagesOnSnode(details, { shortenOrExtend: 'shorten' })).toEqual([]);
});

test('deletes all our data on the network, and returns the nodes that have not confirmed it', async () => {
  const [node] = client.network.swarmOf(us);
  client.network.faults.add({ at: node.key, on: 'delete_all', badSignatures: 'own' });
  expect(await SwarmDeletion.forceNetworkDeletion()).toEqual([node.key]);
  // The fault spoils only the confirmation: the data is gone although one node was returned as
  // unconfirmed.
  expect(await retrieve(null)).toEqual([[], []]);
  client.network.faults.clear();
  // A node that fails only once is asked again.
  client.network.faults.add({ at: node.key, on: 'delete_all', badSignatures: 'own', times: 1 });
  expect(await SwarmDeletion.forceNetworkDeletion()).toEqual([]);

  publishIsOnline(false);
  // Null means that the deletion was not carried out, unlike an empty list, which means that no
  // node is left unconfirmed.
  expect(await SwarmDeletion.forceNetworkDeletion()).toBeNull();
  // Must be restored before the test ends, because the cleanup deletes the stored data over the
  // same network.
  publishIsOnline(true);
  expect(await SwarmDeletion.forceNetworkDeletion(AbortSignal.abort())).toBeNull();
});
