import { afterEach, beforeEach, expect, test } from 'vitest';
import { Data } from '../../data/data';
import { listen } from '../../shared/events';
import { getStartRecord } from '../../shared/start_record';
import { OnionPathEmptyError } from '../../util/errors';
import { share } from '../../util/testing/share';
import { SnodePool } from '../nodes/snode_pool';
import { connectNetwork } from '../testing/connect_network';
import { OnionPaths, onionPaths } from './onion_path';

const client = share(connectNetwork, 'stop');
beforeEach(() => SnodePool.fetchFromSeedWithRetriesAndWriteToDb());
afterEach(() => client.network.faults.clear());

const keysOfPaths = () => onionPaths.map(path => path.map(({ pubkey_ed25519 }) => pubkey_ed25519));
const listStoredGuards = async () => (await Data.getGuardNodes()).map(row => row.ed25519PubKey);

test('builds onion paths of different nodes, and tests their first nodes without revealing our account id', async () => {
  const { requests } = client.network;
  const path = await OnionPaths.getOnionPath();
  expect(onionPaths).toContain(path);
  expect(keysOfPaths().map(keys => keys.length)).toEqual([3, 3]);
  expect(new Set(keysOfPaths().flat()).size).toBe(6);
  const numbered = [0, 1].map(pathNumber => OnionPaths.getOnionPath({ pathNumber }));
  expect(await Promise.all(numbered)).toEqual(onionPaths);
  const tested = requests.filter(({ isDirect }) => isDirect);
  const guards = keysOfPaths().map(([guard]) => guard);
  expect(tested.map(({ at }) => at).sort()).toEqual([...guards].sort());
  expect(JSON.stringify(tested)).not.toContain(client.accountId.slice(2));

  await OnionPaths.buildNewOnionPathsOneAtATime();
  expect((await listStoredGuards()).sort()).toEqual([...guards].sort());
  expect(requests.filter(({ isDirect }) => isDirect)).toHaveLength(2);
});

test('after a path has failed, chooses the other one, so that a retry does not wait for the same hanging node', async () => {
  const [failed, other] = onionPaths;
  await OnionPaths.incrementBadPathCountOrDrop(failed[0].pubkey_ed25519, 'test');
  const choices = Array.from({ length: 20 }, () => OnionPaths.getOnionPath());
  expect(new Set(await Promise.all(choices))).toEqual(new Set([other]));
  expect(await OnionPaths.getOnionPath({ toExclude: other[2] })).toBe(failed);
});

test('chooses an onion path that does not contain the node to be contacted', async () => {
  const [first, second] = onionPaths;
  for (const toExclude of first) {
    expect(await OnionPaths.getOnionPath({ toExclude })).toBe(second);
  }
  onionPaths.pop();
  const none = OnionPaths.getOnionPath({ toExclude: first[2] });
  await expect(none).rejects.toBeInstanceOf(OnionPathEmptyError);
});

test('when choosing the first nodes of paths, skips those that do not answer, fetches a new node list after four failures, and gives up after twelve', async () => {
  const good = client.network.nodes.slice(0, 10).map(({ key }) => key);
  for (const { key } of client.network.nodes.slice(10)) {
    client.network.faults.add({ at: key, on: 'storage', status: 503 });
  }
  const guards = await OnionPaths.selectGuardNodes();
  expect(guards.map(({ pubkey_ed25519 }) => good.includes(pubkey_ed25519))).toEqual([true, true]);

  client.network.faults.add({ on: 'storage', refuse: true });
  const before = client.network.requests.length;
  const selection = OnionPaths.selectGuardNodes();
  await expect(selection).rejects.toThrow('selectGuardNodes stopping after attempts: 6');
  const asked = client.network.requests.slice(before).map(({ at }) => at);
  expect(asked.indexOf('seed')).toBe(4);
  expect(new Set(asked).size).toBe(12 + 1);
  expect(await listStoredGuards()).toHaveLength(2);
});

test('replaces two nodes of one path at the same time', async () => {
  await OnionPaths.buildNewOnionPathsOneAtATime();
  const [[guard, ...lost]] = keysOfPaths();
  for (const key of lost) await SnodePool.dropSnodeFromSnodePool(key, 'test');
  await Promise.all(lost.map(key => OnionPaths.dropSnodeFromPath(key, 'test')));
  const [patched] = keysOfPaths();
  expect(patched[0]).toBe(guard);
  expect(new Set([...patched, ...lost]).size).toBe(5);
});

test('does not replace a node of a path if all paths were rebuilt while the new node was being chosen', async () => {
  await OnionPaths.buildNewOnionPathsOneAtATime();
  const [[, lost]] = keysOfPaths();
  // Drop so many nodes that replacing the lost one has to wait for the seed node. The remaining nodes are
  // enough to build new paths, which are therefore ready first.
  const spare = client.network.nodes.filter(({ key }) => key !== lost).slice(0, 9);
  for (const { key } of spare) await SnodePool.dropSnodeFromSnodePool(key, 'test');
  await SnodePool.dropSnodeFromSnodePool(lost, 'test');
  const release = client.network.faults.hold({ at: 'seed' });
  const replacement = OnionPaths.dropSnodeFromPath(lost, 'test');
  await OnionPaths.buildNewOnionPathsOneAtATime();
  const built = [...onionPaths];
  release();
  await replacement;
  expect(onionPaths).toEqual(built);
  expect(built).toHaveLength(2);
});

test('if a node keeps failing, drops only that node, and not the guards of other paths that contain it', async () => {
  await OnionPaths.buildNewOnionPathsOneAtATime();
  const [first, second] = onionPaths;
  onionPaths[0] = [first[0], first[1], second[0]];
  const failures = Array.from({ length: 3 }, () => second[0].pubkey_ed25519);
  for (const key of failures) await OnionPaths.incrementBadPathCountOrDrop(key, 'test');
  const pool = (await SnodePool.getRandomSnodePool()).map(({ pubkey_ed25519 }) => pubkey_ed25519);
  expect(pool).toContain(first[0].pubkey_ed25519);
  expect(pool).not.toContain(second[0].pubkey_ed25519);
});

test('emits networkStatusChanged only when the paths have changed', async () => {
  const heard: unknown[] = [];
  const stopListening = listen('networkStatusChanged', status => heard.push(status.onionPaths));
  onionPaths.length = 0;
  await OnionPaths.getOnionPath();
  await OnionPaths.getOnionPath();
  const path = [{ ip: '127.0.0.1' }, { ip: '127.0.0.1' }, { ip: '127.0.0.1' }];
  expect(heard.at(-1)).toEqual([path, path]);
  expect(heard.length).toBeLessThanOrEqual(2);
  stopListening();
});

test('never uses two relays of the same subnet, unless all nodes share one subnet', async () => {
  const { deployment } = getStartRecord()!;
  deployment.SINGLE_HOST_NETWORK = false;
  onionPaths.length = 0;
  await expect(OnionPaths.getOnionPath()).rejects.toThrow(
    'Failed to build enough onion paths, current count: 0',
  );
  deployment.SINGLE_HOST_NETWORK = true;
  expect(await OnionPaths.getOnionPath()).toHaveLength(3);
});
