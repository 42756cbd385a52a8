/*
 * Runs complete local networks and checks their answers from a client's side. Most tests share the
 * network that `beforeAll` starts, along with its request log and the clock `now`, which one test
 * moves forward. Requests go straight to a node or, as onion requests, through three relays.
 * Faults are cleared after each test so that they can't reach the next one. The last two tests
 * start networks of their own, because they have to stop them.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { BlindingWrapperNode } from '../zuvodizu/crypto/version_blinding';
import { type Network, startNetwork } from './network';
import { isSignedBy, makeAccount } from './testing/keys';
import {
  askServer,
  batch,
  call,
  callThrough,
  post,
  sendThrough,
  toNode,
  toServer,
} from './testing/requests';

let network: Network;
/**
 * The shared network's time in milliseconds. It stays a multiple of 1000, so that `now / 1000`
 * gives the whole seconds that the servers use.
 */
let now = 1_800_000_000_000;

beforeAll(async () => {
  network = await startNetwork({ clock: () => now });
});
afterAll(() => network.stop());
afterEach(() => network.faults.clear());

const info = { method: 'info', params: {} };
const infoBatch = { method: 'batch', params: { requests: [info] } };

test('the seed node returns the list of all nodes, and a record with the addresses of all servers', async () => {
  const request = { method: 'POST', body: JSON.stringify({ method: 'get_n_service_nodes' }) };
  const answer = await fetch(`${network.seedUrl}json_rpc`, request);
  expect(answer.headers.get('content-type')).toBe('application/json');
  const { result } = await answer.json();
  expect(result).toMatchObject({ height: expect.any(Number) });
  // `Object.values` keeps the order of the properties, so this also checks the order of the fields
  // in the answer.
  expect(result.service_node_states.map((node: object) => Object.values(node))).toEqual(
    network.nodes.map(({ snode }) => [
      snode.ip,
      snode.port,
      snode.pubkey_x25519,
      snode.pubkey_ed25519,
      0,
    ]),
  );
  // A set drops duplicates, so 20 entries mean 20 different ports.
  expect(new Set(network.nodes.map(({ snode }) => snode.port)).size).toBe(20);
  const deployment = await (await fetch(`${network.seedUrl}deployment`)).json();
  expect(deployment).toEqual(network.deployment);
});

test('an onion request reaches a node through three other nodes', async () => {
  const [target, ...others] = network.nodes;
  const path = others.slice(0, 3);
  // The log also contains the requests of earlier tests, so only the entries from here on are
  // compared.
  const before = network.requests.length;
  const answer = await callThrough(path, target, infoBatch);
  expect(JSON.parse(answer.body)).toEqual({ results: [{ code: 200, body: { t: now } }] });
  expect(network.requests.slice(before).map(({ at, what }) => [at, what])).toEqual([
    ...path.map(node => [node.key, 'relay']),
    [target.key, 'batch'],
  ]);
});

test('a relay reports which node it cannot reach, and rejects data that is encrypted for another node', async () => {
  const [guard, middle, last, target] = network.nodes;
  const route = [guard, middle, last];
  const request = toNode(target, infoBatch);
  await last.stop();
  const lost = await sendThrough(route, request);
  // The node has to run again before the next request, and later tests use it as a relay too.
  await last.start();
  const notFound = `Next node not found: ${last.key}`;
  expect([lost.status, lost.reason, String(lost.body)]).toEqual([502, 'Bad Gateway', notFound]);
  // The route still leads to `target`, but the data is encrypted with the key of `last`, so
  // `target` can't open the layer.
  expect(await sendThrough(route, { ...request, x25519: last.snode.pubkey_x25519 })).toMatchObject({
    status: 400,
  });
  // Read as a frame, the first four bytes announce a payload of more than a billion bytes, but
  // only three bytes follow.
  expect(await post(guard, '/onion_req/v2', Buffer.from('garbage'))).toMatchObject({ status: 400 });
  // The target encrypts its answer even if it refuses the request.
  expect(await callThrough(route, target, { method: 'batch' })).toMatchObject({ status: 400 });
});

test('the file server stores files for the requested time', async () => {
  const { FILE_SERVER_HOST: host, FILE_SERVER_X_PK: key } = network.deployment;
  const route = network.nodes.slice(0, 3);
  const ask = (method: string, endpoint: string, headers = {}, body?: Buffer) =>
    askServer(route, toServer(host, key, { method, endpoint, headers, body }));
  // The byte 255 never occurs in UTF-8, so the file would come back changed if its content were
  // treated as text on the way.
  const data = Buffer.from([0, 255, 58, 101]);

  const upload = await ask('POST', '/file', { 'X-FS-TTL': '30' }, data);
  const { id, expires } = JSON.parse(String(upload.body));
  expect(upload.info).toEqual({ code: 200, headers: { 'content-type': 'application/json' } });
  expect([id.length, expires]).toEqual([44, now / 1000 + 30]);
  const download = await ask('GET', `/file/${id}`);
  expect(download.info.headers['content-type']).toBe('application/octet-stream');
  expect(download.body).toEqual(data);

  // After 20 of the 30 seconds the file still exists and can be extended.
  now += 20_000;
  const extension = await ask('POST', `/file/${id}/extend`, { 'X-FS-TTL': '30' });
  // The new lifetime counts from the extension, not from the old expiry: with an upload at second
  // 1,800,000,000, the file now expires at 1,800,000,050 instead of 1,800,000,060. The upload time
  // stays the same.
  const times = { expires: now / 1000 + 30, uploaded: now / 1000 - 20, size: 4 };
  expect(JSON.parse(String(extension.body))).toEqual(times);
  // This reaches the expiry time exactly, and the file must be gone at that moment already.
  now += 30_000;
  expect((await ask('GET', `/file/${id}`)).info.code).toBe(404);
  expect((await ask('POST', '/file')).info.code).toBe(400);
});

test('servers reject requests with a wrong signature or time', async () => {
  const { deployment } = network;
  const { secretKey: ed25519SecretKey } = makeAccount();
  const blindedId = BlindingWrapperNode.blindVersionPubkey({ ed25519SecretKey });
  // Signs `signedPath` but requests `endpoint`. If the two differ, the signature is well formed
  // but doesn't fit the request.
  const ask = async (
    host: string,
    key: string,
    endpoint: string,
    signedPath: string,
    at: number,
  ) => {
    const signature = BlindingWrapperNode.blindVersionSignRequest({
      ed25519SecretKey,
      sigTimestampSeconds: at,
      sigMethod: 'GET',
      sigPath: signedPath,
      sigBody: null,
    });
    const headers = {
      'X-FS-Pubkey': blindedId,
      'X-FS-Timestamp': String(at),
      'X-FS-Signature': Buffer.from(signature).toString('base64'),
    };
    const server = toServer(host, key, { method: 'GET', endpoint, headers });
    const { info, body } = await askServer(network.nodes.slice(3, 6), server);
    return [info.code, JSON.parse(String(body))];
  };
  const files = [deployment.FILE_SERVER_HOST, deployment.FILE_SERVER_X_PK] as const;
  const information = [deployment.NETWORK_SERVER, deployment.NETWORK_SERVER_X_PK] as const;
  const release = '/vessa_version?platform=desktop&release_channel=stable';
  const t = now / 1000;
  expect(await ask(...files, release, release, t)).toEqual([
    200,
    { status_code: 200, result: '0.1.0' },
  ]);
  // The signature leaves out the query, which must be covered as well.
  expect(await ask(...files, release, '/vessa_version', t)).toMatchObject([401, {}]);
  expect(await ask(...information, '/info', '/info', t)).toMatchObject([
    200,
    { t, network: { network_size: 20 } },
  ]);
  // Path and signature match here, so the age of 61 seconds is the only reason for the refusal.
  expect(await ask(...information, '/info', '/info', t - 61)).toMatchObject([401, {}]);
  // This endpoint reports a wrong signature in its body, with status 200, where the others answer
  // with 401.
  for (const [signed, success] of [
    ['/validate/headers', true],
    ['/info', false],
  ] as const) {
    const answer = await ask(...information, '/validate/headers', signed, t);
    expect(answer).toMatchObject([200, { success, blinded_id: blindedId }]);
  }
});

test('a simulated fault affects only the given node and request', async () => {
  const { faults } = network;
  const account = makeAccount();
  const swarm = network.swarmOf(account.id);
  const [node, neighbour] = swarm;
  const at = node.key;
  // The relays are taken from outside the swarm, so that faults of `node` and `neighbour` hit
  // these nodes as receivers and not as relays.
  const others = network.nodes.filter(other => !swarm.includes(other));
  const route = others.slice(0, 3);
  const ask = (who = node) => call(who, 'batch', { requests: [info] });

  // The request to the neighbour doesn't use up `times`, because `take` counts only matching
  // requests. The second request fails, and the third finds the fault removed.
  faults.add({ at, on: 'info', status: 500, times: 1 });
  expect((await ask(neighbour)).body.results[0].code).toBe(200);
  expect((await ask()).body.results[0].code).toBe(500);
  expect((await ask()).body.results[0].code).toBe(200);

  // Without `on`, the fault hits the batch as a whole, so the HTTP status changes instead of one
  // result's code.
  faults.add({ at, status: 503, times: 1 });
  expect(await ask()).toMatchObject({ status: 503 });
  // The first refusal is seen directly as a closed connection, the second through the last relay,
  // which reports it with status 502.
  faults.add({ at, refuse: true, times: 2 });
  await expect(ask()).rejects.toThrow('socket hang up');
  expect(await sendThrough(route, toNode(node, infoBatch))).toMatchObject({ status: 502 });
  faults.add({ at, skewMs: 5, times: 1 });
  expect((await ask()).body.results[0].body.t).toBe(now + 5);
  // The same text as a real report, but the middle relay sends it although `node` is running.
  const lie = `Next node not found: ${at}`;
  faults.add({ at: route[1].key, on: 'relay', status: 502, body: lie, times: 1 });
  const blamed = await sendThrough(route, toNode(node, infoBatch));
  expect([blamed.status, String(blamed.body)]).toEqual([502, lie]);

  const message = { pubkey: account.id, namespace: 0, timestamp: now, ttl: 9_000, data: 'AAAA' };
  const [{ body }] = await batch(node, { method: 'store', params: message });
  // An array with one hash turns into just that hash in the signed texts below.
  const messages = [body.hash];
  const retrieve = { ...account.sign(`retrieve${now}`), timestamp: now };
  const expire = {
    ...account.sign(`expire${now + 5_000}${messages}`),
    messages,
    expiry: now + 5_000,
  };
  const read = async () => (await batch(node, { method: 'retrieve', params: retrieve }))[0];
  // Counts the swarm's nodes whose signature confirms that they changed the message's expiry. The
  // signed text names the hash twice, and a node that withholds the message signs a different
  // text.
  const countSigned = async () => {
    const [answer] = await batch(node, { method: 'expire', params: expire });
    return Object.entries<{ signature: string }>(answer.body.swarm).filter(([key, { signature }]) =>
      isSignedBy(key, signature, `${account.id}${now + 5_000}${messages}${messages}`),
    ).length;
  };
  const remove = faults.add({ at, withhold: messages });
  expect((await read()).body.messages).toEqual([]);
  expect(await countSigned()).toBe(4);
  remove();
  expect((await read()).body.messages).toHaveLength(1);
  expect(await countSigned()).toBe(5);
  faults.add({ at: neighbour.key, badSignatures: 'own', times: 1 });
  expect(await countSigned()).toBe(4);
  // `node` passes on the answers of its whole swarm, so it can spoil all five signatures, whereas
  // the neighbour above spoiled one.
  faults.add({ at, badSignatures: 'all', times: 1 });
  expect(await countSigned()).toBe(0);
  faults.add({ at, on: 'retrieve', status: 421 });
  expect(await read()).toMatchObject({
    code: 421,
    body: { snodes: swarm.map(({ snode }) => snode) },
  });
  faults.add({ at, on: 'info', change: () => ({ t: 1 }) });
  expect((await ask()).body.results[0].body).toEqual({ t: 1 });
});

test('the network can be stopped while its nodes hang', async () => {
  const other = await startNetwork({ nodeCount: 5 });
  other.faults.add({ hang: true });
  const answer = call(other.nodes[0], 'info', {});
  // The race also attaches handlers to both calls, so that neither rejection is reported as
  // unhandled when the network stops.
  const first = Promise.race([answer, call(other.nodes[1], 'info', {})]).catch(() => 'ended');
  // Stopping earlier could happen before the requests arrive, and then no node would hang.
  // `setImmediate` lets the event loop handle network traffic between the checks.
  while (other.requests.length < 2) await new Promise(setImmediate);
  await other.stop();
  await expect(answer).rejects.toThrow();
  expect(await first).toBe('ended');
});

test('keeps keys, ports, messages and files after a restart, and refuses a second network in the same folder', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'devnet-'));
  try {
    const account = makeAccount();
    const first = await startNetwork({ folder });
    await expect(startNetwork({ folder })).rejects.toThrow('another network already uses');
    // This network has no `clock` option, so the message uses real time. Its 60 seconds have to
    // outlast the restart.
    const timestamp = Date.now();
    const message = { pubkey: account.id, namespace: 0, timestamp, ttl: 60_000, data: 'AAAA' };
    await batch(first.swarmOf(account.id)[0], { method: 'store', params: message });
    await first.stop();

    const second = await startNetwork({ folder });
    const params = { ...account.sign(`retrieve${timestamp}`), timestamp };
    const [{ body }] = await batch(second.swarmOf(account.id)[0], { method: 'retrieve', params });
    // Stops before the comparisons, so that a failed one doesn't leave the network running.
    await second.stop();
    expect(body.messages).toMatchObject([{ data: 'AAAA' }]);
    expect(second.deployment).toEqual(first.deployment);
    expect(second.nodes.map(node => node.snode)).toEqual(first.nodes.map(node => node.snode));
  } finally {
    rmSync(folder, { recursive: true });
  }
});
