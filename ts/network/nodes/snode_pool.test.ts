/*
 * Runs `SnodePool` against a test network with one seed node and checks the pool in memory, the
 * copy in the database and the recorded requests. The tests share one client, so before each of
 * them the pool is loaded from the seed node again, and after each the injected faults are
 * cleared. Other changes, such as an unlisted node or a deployment flag, must be undone by the
 * test that makes them. Most tests inject a fault, call the pool and then compare keys and request
 * counts with those from before.
 */
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { Data } from '../../data/data';
import { SNODE_POOL_ITEM_ID } from '../../data/settings_key';
import { getStartRecord } from '../../shared/start_record';
import { share } from '../../util/testing/share';
import { isNetworkOnline } from '../onions/network_status';
import { connectNetwork } from '../testing/connect_network';
import { getPoolInMemory } from './pool';
import type { Snode } from './snode';
import { SnodePool } from './snode_pool';
import { getWeightedSingleSnodePerSubnet } from './subnets';

const client = share(connectNetwork, 'stop');
let nodes: Snode[];
const seedList: { text: string; modifiedAtMs: number }[] = [];

beforeAll(async () => {
  nodes = client.network.nodes.map(({ snode }) => snode);
  // Reads `seedList` anew on each call, so a test can supply a shipped list later by pushing one.
  // Until then the answer is null, as if the application had no list.
  client.database.main.handle('load-service-nodes-cache', () => seedList[0] ?? null);
});
// Tests drop nodes from the shared pool, so each one starts with a full list. The faults of the
// previous test are cleared by then, otherwise this load would get the altered answers.
beforeEach(() => SnodePool.fetchFromSeedWithRetriesAndWriteToDb());
afterEach(() => client.network.faults.clear());

/**
 * Sorting makes comparisons independent of the order of nodes, while a duplicate or missing node
 * still shows.
 */
const sortKeys = (list: Snode[]) => list.map(node => node.pubkey_ed25519).sort();
/**
 * The recorded requests include those of `beforeEach` and earlier tests, so compare this count
 * with an earlier one instead of expecting a fixed number.
 */
const countSeedRequests = () => client.network.requests.filter(({ at }) => at === 'seed').length;

/** Changes the list that the seed node returns. */
function changeSeedList(change: (record: Record<string, unknown>, index: number) => object) {
  client.network.faults.add({
    at: 'seed',
    change: list => ({
      ...list,
      service_node_states: list.service_node_states.map(change),
    }),
  });
}

test('loads the list of service nodes from the seed node, and leaves out nodes without an address', async () => {
  expect(isNetworkOnline()).toBe(true);
  const byKey = new Map(getPoolInMemory().map(node => [node.pubkey_ed25519, node]));
  expect(nodes.map(({ pubkey_ed25519 }) => byKey.get(pubkey_ed25519))).toEqual(nodes);
  expect(await Data.getSnodePoolFromDb()).toEqual(getPoolInMemory());

  // The index must match the position in `nodes`: records 0 and 1 lose their address, so 18 of the
  // 20 nodes are expected.
  changeSeedList((record, i) => (i < 2 ? { ...record, public_ip: ['', '0.0.0.0'][i] } : record));
  await SnodePool.fetchFromSeedWithRetriesAndWriteToDb();
  expect(sortKeys(getPoolInMemory())).toEqual(sortKeys(nodes.slice(2)));
});

test('if the seed node does not return the list of service nodes, asks it four times and then gives up', async () => {
  // Empties the pool first, because a failed load would otherwise leave the old nodes in place and
  // no seed request would be needed.
  for (const { pubkey_ed25519 } of getPoolInMemory()) {
    await SnodePool.dropSnodeFromSnodePool(pubkey_ed25519, 'test');
  }
  client.network.faults.add({ at: 'seed', status: 503 });
  for (const look of [
    () => SnodePool.getSwarmFor(client.accountId),
    SnodePool.forceRefreshRandomSnodePool,
  ]) {
    const askedBefore = countSeedRequests();
    expect(await look()).toEqual([]);
    // Four requests are one first attempt and three repeats. Each pass measures its own
    // difference, since a failed load must not stop the next call from asking again.
    expect(countSeedRequests()).toBe(askedBefore + 4);
  }
});

test('uses the list of service nodes shipped with the application if no seed node returns a valid one', async () => {
  // One record without a port makes the whole list invalid, whereas a node without an address is
  // merely left out.
  changeSeedList((record, i) => (i === 7 ? { ...record, storage_port: undefined } : record));
  const before = getPoolInMemory();
  await SnodePool.fetchFromSeedWithRetriesAndWriteToDb();
  // `seedList` is still empty here, so there is nothing to fall back on. `toBe` checks that the
  // very same array is kept, not an equal copy.
  expect(getPoolInMemory()).toBe(before);

  // The list is from block 1000 and two blocks old. The second node leaves the network with block 1002.
  const unlockHeights = [0, 1002, 1003];
  const text = JSON.stringify({
    height: 1000,
    service_node_states: unlockHeights.map((requested_unlock_height, i) => ({
      public_ip: nodes[i].ip,
      storage_port: nodes[i].port,
      pubkey_x25519: nodes[i].pubkey_x25519,
      pubkey_ed25519: nodes[i].pubkey_ed25519,
      requested_unlock_height,
    })),
  });
  // The age of 240 seconds stands for two blocks, so the estimated height is 1000 + 2 = 1002.
  // Unlock height 1002 has been reached and the node is dropped, 1003 has not. Height 0 means that
  // no departure is planned, so that node stays too.
  seedList.push({ text, modifiedAtMs: Date.now() - 240_000 });
  await SnodePool.fetchFromSeedWithRetriesAndWriteToDb();
  expect(sortKeys(getPoolInMemory())).toEqual(sortKeys([nodes[0], nodes[2]]));
});

test('if too few service nodes are left, loads their list from the database, or from the seed node if that is not enough', async () => {
  const askedBefore = countSeedRequests();
  // Leaves 20 - 9 = 11 nodes. A random choice needs 8 nodes besides the excluded ones, as the
  // error further down shows: 3 excluded need 11, which is just enough, but 4 need 12 and cause a
  // seed request.
  for (const { pubkey_ed25519 } of nodes.slice(0, 9)) {
    await SnodePool.dropSnodeFromSnodePool(pubkey_ed25519, 'test');
  }
  const excluded = nodes.slice(10, 13);
  const keys = new Set(sortKeys(excluded));
  expect(
    keys.has((await SnodePool.getRandomSnode({ snodesToExclude: excluded })).pubkey_ed25519),
  ).toBe(false);
  expect(countSeedRequests()).toBe(askedBefore);
  await SnodePool.getRandomSnode({ snodesToExclude: nodes.slice(10, 14) });
  expect(countSeedRequests()).toBe(askedBefore + 1);
  expect(getPoolInMemory()).toHaveLength(20);

  // This JSON is cut off and cannot be parsed. The load must go on to the seed node and then
  // replace the broken entry with the 20 nodes.
  await Data.createOrUpdateItem({ id: SNODE_POOL_ITEM_ID, value: '[{"ip":' });
  // Excluding 13 nodes requires 13 + 8 = 21, more than the whole network has, so even a fresh list
  // cannot help.
  const tooMany = SnodePool.getRandomSnode({ snodesToExclude: nodes.slice(0, 13) });
  await expect(tooMany).rejects.toThrow('Current pool: 20, requested count: 21');
  expect(await Data.getSnodePoolFromDb()).toHaveLength(20);
});

test('updates the list of service nodes by asking several of them, and leaves out nodes whose keys they disagree about', async () => {
  const askedBefore = countSeedRequests();
  client.network.nodes[0].isListed = false;
  expect(sortKeys(await SnodePool.forceRefreshRandomSnodePool())).toEqual(sortKeys(nodes.slice(1)));
  // `afterEach` clears only faults, so the node must be listed again here for the following tests.
  client.network.nodes[0].isListed = true;
  expect(countSeedRequests()).toBe(askedBefore);

  // This is a well-formed key of another node, so only a comparison with the other lists can
  // expose it.
  const liarsKey = nodes[5].pubkey_x25519;
  // Alters a single answer, so one list contradicts the others about nodes 0 to 3. The remaining
  // 20 - 4 = 16 nodes are enough to avoid a seed request.
  client.network.faults.add({
    on: 'tavreld_request',
    times: 1,
    change: ({ result, ...body }) => ({
      ...body,
      result: {
        service_node_states: result.service_node_states.map((node: object, i: number) =>
          i < 4 ? { ...node, pubkey_x25519: liarsKey } : node,
        ),
      },
    }),
  });
  const agreed = await SnodePool.forceRefreshRandomSnodePool();
  expect(sortKeys(agreed)).toEqual(sortKeys(nodes.slice(4)));
  expect(countSeedRequests()).toBe(askedBefore);
});

test('asks the seed node for the list of service nodes if the nodes themselves return no valid one', async () => {
  const askedBefore = countSeedRequests();
  // Without `times`, the fault hits every node that is asked, so no lists are left to compare.
  client.network.faults.add({ on: 'tavreld_request', change: body => ({ ...body, result: null }) });
  expect(await SnodePool.forceRefreshRandomSnodePool()).toHaveLength(20);
  expect(countSeedRequests()).toBe(askedBefore + 1);
});

test("caches the list of a swarm's nodes until too few of them are left", async () => {
  const { accountId, network } = client;
  // Requests without a list of subrequests are skipped, and only the first subrequest of a batch
  // is looked at.
  const countLookups = () =>
    network.requests.filter(({ requests }) => requests?.[0].method === 'get_swarm').length;
  const swarm = network.swarmOf(accountId).map(({ snode }) => snode);
  expect(SnodePool.getCachedSwarmSizeForPubkey(accountId)).toBeNull();
  expect(sortKeys(await SnodePool.getSwarmFor(accountId))).toEqual(sortKeys(swarm));
  const before = countLookups();
  expect(sortKeys(await SnodePool.getSwarmFor(accountId))).toEqual(sortKeys(swarm));
  expect(countLookups()).toBe(before);
  // Two of the five nodes remain, fewer than `minSwarmSnodeCount` (3), so the next `getSwarmFor`
  // looks the swarm up again.
  for (const { pubkey_ed25519 } of swarm.slice(0, 3)) {
    await SnodePool.dropSnodeFromSwarmIfNeeded(accountId, pubkey_ed25519, 'test');
  }
  expect(SnodePool.getCachedSwarmSizeForPubkey(accountId)).toBe(2);
  // The answer contains the same X25519 key for all nodes of the swarm. It must not replace the known keys.
  network.faults.add({
    on: 'get_swarm',
    change: ({ snodes }) => ({
      snodes: snodes.map((node: Snode) => ({ ...node, pubkey_x25519: swarm[0].pubkey_x25519 })),
    }),
  });
  // Compares whole nodes, since `sortKeys` looks only at Ed25519 keys and would miss a replaced
  // X25519 key.
  expect(new Set(await SnodePool.getSwarmFor(accountId))).toEqual(new Set(swarm));

  await expect(SnodePool.getNodeFromSwarmOrThrow('nobody')).rejects.toThrow(
    'could not get one random node',
  );
});

test("does not trust a list of a swarm's nodes that only one node returns", async () => {
  const { network } = client;
  const liar = nodes[0];
  for (const account of ['00', '01', '02', '03'].map(start => `05${start}${'ab'.repeat(31)}`)) {
    // Only the first answer for each account is false. It names the same node twice, so repeating
    // a node within one answer must not count as agreement.
    network.faults.add({ on: 'get_swarm', times: 1, change: () => ({ snodes: [liar, liar] }) });
    const swarm = network.swarmOf(account).map(({ snode }) => snode);
    expect(sortKeys(await SnodePool.getSwarmFor(account))).toEqual(sortKeys(swarm));
  }
});

test('uses only one node of each subnet, unless all nodes share one host', async () => {
  // The address doubles as the key, so the made-up nodes stay distinct.
  const at = (ip: string) => ({ ...nodes[0], ip, pubkey_ed25519: ip });
  const spread = ['1.1.1.1', '1.1.1.2', '1.1.1.3', '1.1.2.1'].map(at);
  const weighted = getWeightedSingleSnodePerSubnet(spread);
  // Three nodes in 1.1.1 and one in 1.1.2 give 3 + 1 = 4 entries, but only two distinct objects,
  // because each subnet repeats its chosen node.
  expect(weighted).toHaveLength(4);
  expect(new Set(weighted).size).toBe(2);

  const { deployment } = getStartRecord()!;
  // With the flag off, the test nodes on their one host count as a single subnet, so excluding one
  // node leaves too few to choose from.
  deployment.SINGLE_HOST_NETWORK = false;
  const alone = SnodePool.getRandomSnode({ snodesToExclude: [nodes[0]] });
  await expect(alone).rejects.toThrow('Not enough snodes with snodes to exclude length:1');
  // The start record is shared, so restore the flag, but only after the rejection has been
  // awaited.
  deployment.SINGLE_HOST_NETWORK = true;
});
