import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { NetworkNode } from '../../../devnet/context';
import {
  defaultBooleanFeatureFlags,
  defaultDataFeatureFlags,
} from '../../util/default_feature_flags';
import { installFeatureFlags } from '../../util/feature_flags';
import { cleanArgs, setLogAtLevel } from '../../util/logger';
import { AbortError, retry } from '../../util/retry';
import {
  CLOCK_OUT_OF_SYNC_MESSAGE_ERROR,
  ERROR_421_HANDLED_RETRY_REQUEST,
} from '../network_errors';
import { SnodePool } from '../nodes/snode_pool';
import { type ConnectedClient, connectNetwork } from '../testing/connect_network';
import { pathFailureCount, snodeFailureCount } from './failure_counts';
import { OnionPaths, onionPaths } from './onion_path';
import { Onions } from './onions';

const INFO = JSON.stringify({
  method: 'batch',
  params: { requests: [{ method: 'info', params: {} }] },
});
const BAD_PATH = 'Bad Path handled. Retry this request. Status: ';

let client: ConnectedClient;
let nodes: NetworkNode[];
/** The path of the requests in these tests, their target, and an uninvolved node. */
let guard: string;
let relays: string[];
let target: NetworkNode;
let stranger: string;
const lines: string[] = [];

beforeAll(async () => {
  const debugFlags = Object.keys(defaultBooleanFeatureFlags).filter(
    name => /^debug.*(Onion|Snode|Node|Online)/.test(name) && !name.includes('Force'),
  );
  const flags = Object.fromEntries(debugFlags.map(name => [name, true]));
  installFeatureFlags({ ...defaultBooleanFeatureFlags, ...flags }, defaultDataFeatureFlags);
  setLogAtLevel((_, ...args) => lines.push(cleanArgs(args)));
  client = await connectNetwork();
  nodes = client.network.nodes;
});
afterAll(() => client.stop());

beforeEach(async () => {
  await SnodePool.fetchFromSeedWithRetriesAndWriteToDb();
  await OnionPaths.buildNewOnionPathsOneAtATime();
  [guard, ...relays] = onionPaths[0].map(({ pubkey_ed25519 }) => pubkey_ed25519);
  const used = new Set(onionPaths.flat().map(({ pubkey_ed25519 }) => pubkey_ed25519));
  const unused = nodes.filter(({ key }) => !used.has(key));
  target = client.network.swarmOf(client.accountId).find(({ key }) => !used.has(key)) ?? unused[0];
  stranger = unused.find(node => node !== target)!.key;
  await SnodePool.updateSwarmFor(client.accountId, [target.snode, nodes[0].snode]);
});
afterEach(() => client.network.faults.clear());

function ask({ allow401s = false, timeoutMs = 2000 } = {}) {
  return Onions.sendOnionRequestSnodeDestNoRetries({
    onionPath: onionPaths[0],
    targetNode: target.snode,
    associatedWith: client.accountId,
    plaintext: INFO,
    headers: {},
    allow401s,
    timeoutMs,
  });
}

/** Sends a request that fails. Returns the error message, and whether the caller must not retry. */
async function askInVain(options?: Parameters<typeof ask>[0]) {
  const error = await ask(options).then(
    () => new Error('it succeeded'),
    (thrown: Error) => thrown,
  );
  return { isFinal: error instanceof AbortError, message: error.message };
}

const isKnown = async (key: string) =>
  (await SnodePool.getRandomSnodePool()).some(({ pubkey_ed25519 }) => pubkey_ed25519 === key);

test.each([
  [406, '', true, CLOCK_OUT_OF_SYNC_MESSAGE_ERROR, 0],
  [425, '', true, CLOCK_OUT_OF_SYNC_MESSAGE_ERROR, 0],
  [421, '{"snodes":[{"pubkey_ed25519":"liar"}]}', true, ERROR_421_HANDLED_RETRY_REQUEST, 0],
  [500, 'Tavrel Server error', true, 'Tavrel Server error', 1],
  [503, 'busy', false, `${BAD_PATH}503`, 1],
])(
  'if a node on the path returns %s "%s", rejects the request, and blames the path only if it is at fault',
  async (status, body, isFinal, message, pathFailures) => {
    client.network.faults.add({ at: guard, on: 'relay', status, body });
    expect(await askInVain()).toEqual({ isFinal, message });
    expect(pathFailureCount.get(guard) ?? 0).toBe(pathFailures);
    expect(relays.map(key => snodeFailureCount.get(key) ?? 0)).toEqual([
      pathFailures,
      pathFailures,
    ]);
    expect(await SnodePool.getSwarmFromCacheOrDb(client.accountId)).not.toContain('liar');
  },
);

test.each([
  [425, '', true, CLOCK_OUT_OF_SYNC_MESSAGE_ERROR, 0],
  [401, 'no', true, expect.stringContaining('Got 401 status code'), 0],
  [400, 'Tavrel Server error', true, 'Tavrel Server error', 0],
  [500, 'busy', false, `${BAD_PATH}500`, 1],
  [502, 'Next node not found: 00', true, expect.stringContaining('another targetNode'), 1],
])(
  'if the target node returns %s "%s", rejects the request, and blames the node only if it is at fault',
  async (status, body, isFinal, message, failures) => {
    client.network.faults.add({ at: target.key, on: 'storage', status, body });
    expect(await askInVain()).toEqual({ isFinal, message });
    expect(snodeFailureCount.get(target.key) ?? 0).toBe(failures);
    expect(pathFailureCount.get(guard) ?? 0).toBe(0);
  },
);

test.each([400, 401])(
  'with `allow401s`, returns an answer with the status %s instead of throwing',
  async status => {
    client.network.faults.add({ at: target.key, on: 'storage', status, body: 'no' });
    expect(await ask({ allow401s: true })).toEqual({ status, body: 'no' });
  },
);

test("if a node says that it is not in the account's swarm, does not trust the list of nodes in its answer", async () => {
  const { accountId, network } = client;
  network.faults.add({
    at: target.key,
    on: 'storage',
    status: 421,
    body: { snodes: nodes.slice(0, 5).map(({ snode }) => snode) },
  });
  expect(await askInVain()).toEqual({ isFinal: true, message: ERROR_421_HANDLED_RETRY_REQUEST });
  const keys = (await SnodePool.getSwarmFor(accountId)).map(node => node.pubkey_ed25519);
  expect(new Set(keys)).toEqual(new Set(network.swarmOf(accountId).map(({ key }) => key)));
  for (let i = 0; i < 2; i++) await askInVain();
  expect(await isKnown(target.key)).toBe(false);
});

test('if the second node of an onion path cannot be reached, replaces only that node', async () => {
  const lost = nodes.find(({ key }) => key === relays[0])!;
  await lost.stop();
  expect(await askInVain()).toEqual({ isFinal: false, message: `${BAD_PATH}502` });
  await lost.start();
  expect(onionPaths[0].map(({ pubkey_ed25519 }) => pubkey_ed25519)).toEqual([
    guard,
    relays[1],
    expect.not.stringMatching(lost.key),
  ]);
  expect(await isKnown(lost.key)).toBe(false);
  expect(pathFailureCount.get(guard)).toBeUndefined();
});

test('stops using the first node of a path if it keeps reporting falsely that other nodes cannot be reached', async () => {
  const body = `Next node not found: ${stranger}`;
  client.network.faults.add({ at: guard, on: 'relay', status: 502, body });
  for (let i = 0; i < 3; i++) await askInVain();
  expect(await isKnown(stranger)).toBe(true);
  expect(await isKnown(guard)).toBe(false);

  [guard] = onionPaths[0].map(({ pubkey_ed25519 }) => pubkey_ed25519);
  client.network.faults.clear();
  for (let i = 0; i < 6 && (await isKnown(guard)); i++) {
    const next = onionPaths.find(([first]) => first.pubkey_ed25519 === guard)![1];
    const lie = `Next node not found: ${next.pubkey_ed25519}`;
    const stop = client.network.faults.add({ at: guard, on: 'relay', status: 502, body: lie });
    await askInVain();
    stop();
  }
  expect(await isKnown(guard)).toBe(false);
});

test.each([
  [406, ''],
  [200, 'not sealed by anyone'],
])('drops a path that returns only useless answers: %s "%s"', async (status, body) => {
  client.network.faults.add({ at: guard, on: 'relay', status, body });
  for (let i = 0; i < 3; i++) await askInVain();
  expect(pathFailureCount.get(guard)).toBeUndefined();
  for (let i = 0; i < 3; i++) await askInVain();
  expect(await isKnown(guard)).toBe(false);
});

test('drops a path after three requests without an answer', async () => {
  client.network.faults.add({ at: relays[1], hang: true });
  for (let i = 0; i < 3; i++) {
    expect(await askInVain({ timeoutMs: 100 })).toEqual({
      isFinal: false,
      message: `${BAD_PATH}8888`,
    });
  }
  const path = onionPaths.find(([first]) => first.pubkey_ed25519 === guard);
  expect(path).toBeUndefined();
  expect(await Promise.all([guard, ...relays].map(isKnown))).toEqual([false, false, false]);
  expect(onionPaths).toHaveLength(2);
});

test('keeps the onion paths if all requests fail because this computer is offline', async () => {
  const path = onionPaths[0];
  vi.stubGlobal('navigator', { onLine: false });
  const reconnect = client.network.faults.add({ refuse: true });
  for (let i = 0; i < 3; i++) await askInVain();
  expect(onionPaths[0]).toBe(path);
  expect(await Promise.all([guard, ...relays].map(isKnown))).toEqual([true, true, true]);

  reconnect();
  await ask();
  client.network.faults.add({ at: guard, refuse: true });
  for (let i = 0; i < 3; i++) await askInVain();
  vi.unstubAllGlobals();
  expect(await isKnown(guard)).toBe(false);
});

const askAnyNode = async () =>
  Onions.vornOnionFetchNoRetries({
    targetNode: await SnodePool.getRandomSnode(),
    associatedWith: null,
    body: INFO,
    headers: {},
    timeoutMs: 1000,
  });
const patience = { name: 'test', retries: 50, minTimeout: 1, factor: 1 };

test('delivers requests while half of the nodes restart', async () => {
  const half = nodes.filter((_, i) => i % 2 === 0);
  await Promise.all(half.map(node => node.stop()));
  expect(await retry(askAnyNode, patience)).toMatchObject({ status: 200 });
  await Promise.all(half.map(node => node.start()));
  expect(await retry(askAnyNode, patience)).toMatchObject({ status: 200 });
});

test('delivers requests after all nodes have changed their addresses', async () => {
  await Promise.all(nodes.map(node => node.move()));
  expect(await retry(askAnyNode, patience)).toMatchObject({ status: 200 });
});

test('logs no account id and no address', () => {
  const text = lines.join('\n');
  expect(text).toContain('[onionPaths] built 2 onion paths');
  expect(text).not.toContain(client.accountId);
  expect(text).not.toContain('127.0.0.1');
});
