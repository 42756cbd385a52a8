/** Two accounts write to each other over a network whose nodes fail and lie. */
import { readdir, readFile } from 'node:fs/promises';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { NetworkNode } from '../devnet/context';
import { type Network, startNetwork } from '../devnet/network';
import { type Application, startApplication } from './application';
import { buildExtendedApplication } from './extended_application';
import type {} from './network_page';

/** The log shows only the last digits of ids. */
const SHOWN_DIGITS = 8;

interface Profile {
  page: Page;
  id: string;
}

/**
 * The tests share one network and two accounts, and build on each other. Every message is added to
 * `sent`, and each check compares the whole list with what the reader's swarm returns, so a
 * message lost, doubled or moved in one test also fails the later ones. The last test ends the
 * applications and has to stay last.
 */
let network: Network;
let root: string;
const applications: Application[] = [];
let sender: Profile;
let reader: Profile;
const sent: string[] = [];

beforeAll(async () => {
  [network, root] = await Promise.all([
    startNetwork(),
    buildExtendedApplication(path.join(import.meta.dirname, 'network_page.ts')),
  ]);
  // The profiles need the deployment of the running network and the built application, so they
  // can't start together with those.
  [sender, reader] = await Promise.all([startProfile(), startProfile()]);
}, 60_000);
afterAll(async () => {
  await Promise.all(applications.map(application => application.stop()));
  await network?.stop();
});

async function startProfile(): Promise<Profile> {
  const config = { deployment: network.deployment };
  const application = await startApplication({ root, config });
  // Remembered before the registration, so `afterAll` also stops an application whose registration
  // fails.
  applications.push(application);
  const page = await application.findPage('background');
  // `network_page.ts` sets `window.network` as its last step, so all its functions are ready then.
  await page.waitForFunction(() => window.network);
  return { page, id: await page.evaluate(() => window.network.register()) };
}

/**
 * Sends a message, and expects the swarm to return all messages so far, in the order in which they were sent.
 */
async function expectToPass(text: string): Promise<void> {
  // `read` fetches from the beginning each time. After "hello" and "without relay 1", it has to
  // return exactly these two, in this order.
  sent.push(text);
  await sender.page.evaluate(([text, id]) => window.network.send(text, id), [text, reader.id]);
  const received = await reader.page.evaluate(() => window.network.read());
  expect(received.map(({ text }) => text)).toEqual(sent);
  expect(new Set(received.map(({ from }) => from))).toEqual(new Set([sender.id]));
}

/**
 * The keys in each path are in the order in which a request passes the relays. Paths change when
 * relays fail, so callers read them anew.
 */
const readPathKeys = async () => {
  const paths = await sender.page.evaluate(() => window.network.getPaths());
  return paths.map(nodes => nodes.map(({ pubkey_ed25519 }) => pubkey_ed25519));
};

test('sends a message through three relays to the recipient’s swarm', async () => {
  const pool = await sender.page.evaluate(() => window.network.getPool());
  expect(new Set(pool)).toEqual(new Set(network.nodes.map(({ snode }) => snode)));
  const paths = await readPathKeys();
  expect(paths.map(({ length }) => length)).toEqual([3, 3]);
  // Two paths of three relays with six different keys: no relay serves both.
  expect(new Set(paths.flat()).size).toBe(6);
  const swarm = await sender.page.evaluate(id => window.network.getSwarm(id), reader.id);
  const swarmKeys = network.swarmOf(reader.id).map(({ key }) => key);
  expect(swarm.map(({ pubkey_ed25519 }) => pubkey_ed25519).sort()).toEqual(swarmKeys.sort());

  await expectToPass('hello');
  // The log of the network lists the three relays right before the node that stores the message.
  // If the store request is entry 20, `way` holds entries 17 to 20, and `way[3]` is the store
  // request.
  const store = network.requests.findIndex(({ what }) => what === 'sequence');
  const way = network.requests.slice(store - 3, store + 1);
  expect(way[3]).toMatchObject({ isDirect: false, status: 200 });
  expect(swarmKeys).toContain(way[3].at);
  expect(paths).toContainEqual(way.slice(0, 3).map(({ at }) => at));
});

test('delivers messages while relays fail one by one and half of the nodes restart', async () => {
  const dead: NetworkNode[] = [];
  // Stop four nodes. Even if all of them belong to the account's swarm, one of its five nodes is left.
  for (const position of [0, 1, 2, 0]) {
    // Read again in each round, because the application replaces paths that have a dead relay. The
    // positions stop the first, middle and last relay, and then the first one again. Here, `path`
    // is a list of keys and not the module.
    const [path] = await readPathKeys();
    const relay = network.nodes.find(({ key }) => key === path[position])!;
    await relay.stop();
    dead.push(relay);
    await expectToPass(`without relay ${dead.length}`);
  }
  const alive = network.nodes.filter(({ isRunning }) => isRunning);
  // The dead nodes come first, so they are started again before running ones are chosen to fill up
  // the half.
  const half = [...dead, ...alive].slice(0, network.nodes.length / 2);
  const restart = async (node: NetworkNode) => {
    // This is also called for the dead nodes, so `stop` has to accept a node that has already
    // stopped.
    await node.stop();
    await node.start();
  };
  await Promise.all([...half.map(restart), expectToPass('during the restart')]);
  await expectToPass('after the restart');
});

test('if a single node returns a list of nodes with false keys, ignores that list', async () => {
  // The log keeps growing over all tests. Only requests after this point belong to the refresh
  // below.
  const { length } = network.requests;
  network.faults.add({ on: 'tavreld_request', change: withOtherKeys, times: 1 });
  const pool = await sender.page.evaluate(() => window.network.refreshPool());
  expect(new Set(pool)).toEqual(new Set(network.nodes.map(({ snode }) => snode)));
  // At first, the application asks three nodes for the list. Their answers differ, so it has to ask more.
  const lists = network.requests
    .slice(length)
    .filter(({ requests }) => requests?.[0].method === 'tavreld_request');
  expect(lists.length).toBeGreaterThan(3);
  await expectToPass('with the right keys');
});

test('delivers all messages, and stops using a node that falsely claims that other nodes cannot be found', async () => {
  // Takes the middle relay of the first path, which has to pass requests on to another relay.
  const [[, liar]] = await readPathKeys();
  // The text is made when the body is converted to a string, not when the fault is added. So it
  // blames the node to which the liar's latest request should have gone, even after the paths have
  // changed.
  const denyNext = () => {
    const { to } = network.requests.findLast(({ at, what }) => at === liar && what === 'relay')!;
    return `Next node not found: ${to}`;
  };
  network.faults.add({ at: liar, on: 'relay', status: 502, body: { toString: denyNext } });
  // Goes on until no path contains the liar. Each message on the way has to arrive nevertheless,
  // and if the liar were never dropped, the test would run into its time limit.
  for (let count = 1; (await readPathKeys()).flat().includes(liar); count++) {
    await expectToPass(`past the liar ${count}`);
  }
  await expectToPass('without the liar');
});

test('accepts messages although one node returns wrong signatures', async () => {
  const [witness] = network.swarmOf(reader.id);
  network.faults.add({ at: witness.key, badSignatures: 'all' });
  await expectToPass('whatever it signs');
  const hashes = (await reader.page.evaluate(() => window.network.read())).map(({ hash }) => hash);
  // The expiry has to be confirmed for every message, despite the wrong signatures of one node in
  // the swarm. The order of the answers doesn't matter, so both lists are sorted.
  const kept = await reader.page.evaluate(hashes => window.network.keepForAnHour(hashes), hashes);
  expect(kept.sort()).toEqual(hashes.sort());
});

test('logs neither who wrote to whom nor the addresses of nodes', async () => {
  // Eight digits of an id may appear, so any nine in a row are already too many. Searching for
  // whole ids would miss one that is only partly shortened.
  const ids = [sender.id, reader.id].flatMap(id => listStretches(id, SHOWN_DIGITS + 1));
  const secrets = ['127.0.0.1', ...network.nodes.map(({ key }) => key), ...ids];
  for (const application of applications) {
    // The application is ended first, so that its log is complete when it is read.
    expect(await application.end()).toBe(0);
    const folder = path.join(application.userDataPath, 'logs');
    const files = (await readdir(folder)).map(name => readFile(path.join(folder, name), 'utf8'));
    const lines = (await Promise.all(files)).join('').split('\n');
    // Shows that the logs have content. Empty files would pass the next check without proving
    // anything.
    expect(lines.some(line => line.includes('onion paths'))).toBe(true);
    expect(lines.filter(line => secrets.some(secret => line.includes(secret)))).toEqual([]);
  }
});

/**
 * Lists every run of `length` neighbouring characters: "abcde" with 3 gives "abc", "bcd" and
 * "cde", as 5 - 3 + 1 = 3. A text shorter than `length` gives an empty list.
 */
function listStretches(text: string, length: number): string[] {
  return Array.from({ length: text.length - length + 1 }, (_, start) =>
    text.slice(start, start + length),
  );
}

interface NodeList {
  result: { service_node_states: Array<{ pubkey_x25519: string }> };
}

/**
 * Gives all nodes the same false key of 64 hex digits and keeps everything else, so the list
 * differs from the true one in nothing but the keys. The original answer is copied, not changed.
 */
function withOtherKeys({ result }: NodeList): NodeList {
  const pubkey_x25519 = 'ab'.repeat(32);
  const states = result.service_node_states.map(state => ({ ...state, pubkey_x25519 }));
  return { result: { ...result, service_node_states: states } };
}
