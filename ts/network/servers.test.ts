/** Tests the clients of the servers, through onion paths of the local network. */

import { afterEach, expect, test } from 'vitest';
import { SlowLine } from '../../devnet/slow_line';
import { Storage } from '../data/storage';
import { UserUtils } from '../identity/user';
import { sendBinaryViaOnionV4ToTolvan } from '../messaging/communities/requests/community_requests';
import { share } from '../util/testing/share';
import { VessaBackendServerApi } from './backend_server/vessa_backend_server';
import {
  downloadFileFromFileServer,
  extendFileExpiry,
  getLatestReleaseFromFileServer,
  uploadFileToFsWithOnionV4,
  uploadPicture,
} from './file_server/file_server_api';
import { FS, readTestServer } from './file_server/file_servers';
import { FileFromFileServerDetails } from './file_server/file_url';
import { FetchDestination } from './insecure_node_fetch';
import { was404Error } from './network_errors';
import { NetworkApi } from './network_information/network_api';
import { networkTimings } from './network_timings';
import { onionPaths } from './onions/onion_path';
import { OnionSending } from './onions/onion_send';
import { invalidAuthRequiresBlinding } from './onions/server_answer';
import { connectNetwork } from './testing/connect_network';

/**
 * All tests use the same client, so changed time-outs and onion paths last beyond the test that
 * changes them.
 */
const client = share(connectNetwork, 'stop');
afterEach(() => {
  client.network.faults.clear();
  // Restored here and not in the test that lowers it, so that a failed assertion there does not
  // affect later tests.
  networkTimings.fileTimeout = 30_000;
});

/**
 * The byte 255 never occurs in UTF-8, so the content would not survive being treated as text on
 * the way.
 */
const content = new Uint8Array([0, 101, 58, 255]);
/**
 * The list of requests keeps growing across tests, so they compare this count with one taken
 * before.
 */
const countRequests = (what: string) =>
  client.network.requests.filter(request => request.what === what).length;

test('uploads and downloads a file and extends its expiry, and requests a missing file only once', async () => {
  const uploaded = await uploadFileToFsWithOnionV4(content, 60);
  const { fileUrl, expiresMs } = uploaded!;
  expect(fileUrl).toMatch(/^http:\/\/files\.devnet\.test\/file\/[\w-]{44}#d$/);
  const details = new FileFromFileServerDetails(fileUrl);
  expect(details.deterministicEncryption).toBe(true);
  expect(await downloadFileFromFileServer(details)).toEqual(content);

  const target = FS.fileUrlToFileTarget(fileUrl);
  const extended = await extendFileExpiry(details.fileId, target);
  expect(extended).toMatchObject({ size: 4 });
  expect(extended!.fileNewExpiryMs).toBeGreaterThan(expiresMs);

  const before = countRequests('GET /file/none');
  const gone = downloadFileFromFileServer(
    new FileFromFileServerDetails(fileUrl.replace(details.fileId, 'none')),
  );
  // A 404 is final. If the download were retried, the count below would rise by more than one.
  await expect(gone).rejects.toSatisfy(was404Error);
  expect(countRequests('GET /file/none')).toBe(before + 1);
});

test('uploads and downloads a file that takes longer than the time-out', async () => {
  const { faults } = client.network;
  // The answer to the upload is delayed by 1500 ms, more than twice this time-out. The upload
  // succeeds only if its size of a million bytes extends the wait.
  networkTimings.fileTimeout = 700;
  const large = new Uint8Array(1_000_000).fill(7);
  faults.add({ on: 'POST /file', delayMs: 1500 });
  const uploaded = await uploadFileToFsWithOnionV4(large, 60);
  // From here the line is slow too. The download may take longer than 700 ms in total, because the
  // time-out counts from the last part that arrived.
  faults.add({ line: new SlowLine(500) });
  const details = new FileFromFileServerDetails(uploaded!.fileUrl);
  const downloaded = await downloadFileFromFileServer(details);
  // `Buffer.compare` returns 0 for equal bytes. If the download returned null, the result would be
  // null, which also fails the test.
  expect(downloaded && Buffer.compare(downloaded, large)).toBe(0);
});

test("returns null for an empty file, for a file whose expiry can't be extended, and after a failed upload", async () => {
  const before = client.network.requests.length;
  expect(await uploadFileToFsWithOnionV4(new Uint8Array(0))).toBeNull();
  // The id has 43 characters, one less than the id of an uploaded file. The unchanged number of
  // requests shows that neither call reaches the network.
  expect(await extendFileExpiry('x'.repeat(43), 'DEFAULT')).toBeNull();
  expect(client.network.requests).toHaveLength(before);

  const uploads = countRequests('POST /file');
  client.network.faults.add({ on: 'POST /file', status: 500 });
  expect(await uploadFileToFsWithOnionV4(content)).toBeNull();
  // A failing upload is tried three times in total, then the result is null and not an exception.
  expect(countRequests('POST /file')).toBe(uploads + 3);
  // The fault above has no limit of uses, so it is removed before the next one for the same
  // request is added.
  client.network.faults.clear();
  // A status of 200 is not enough: the body must be valid too. Here `expires` is a string, while
  // the server sends a number.
  client.network.faults.add({ on: 'POST /file', status: 200, body: { id: 'a', expires: '1' } });
  expect(await uploadFileToFsWithOnionV4(content)).toBeNull();
});

test('gives up uploading a profile picture after a while if the file server does not answer', async () => {
  networkTimings.pictureTimeout = 100;
  const answer = client.network.faults.hold({ on: 'POST /file' });
  expect(await uploadPicture(content)).toBeNull();
  // Lets the held request finish, so that it does not stay open during later tests.
  answer();
  // `afterEach` restores only `fileTimeout`, so this test restores its own setting.
  networkTimings.pictureTimeout = 45_000;
});

test('returns the latest release of the chosen channel', async () => {
  const { privKeyBytes } = await UserUtils.getUserED25519KeyPairBytes();
  await Storage.put('releaseChannel', 'beta');
  // The channels have different versions, so the result shows which one was asked. The stored
  // `beta` leads to `stable`, which is also written back to the storage.
  client.network.releases.alpha = '9.9.9';
  expect(await getLatestReleaseFromFileServer(privKeyBytes)).toEqual(['0.1.0', 'stable']);
  expect(Storage.get('releaseChannel')).toBe('stable');
  expect(await getLatestReleaseFromFileServer(privKeyBytes, 'alpha')).toEqual(['9.9.9', 'alpha']);
});

test('returns the size of the network, or the reason why it is unknown', async () => {
  expect(await NetworkApi.getInfo()).toMatchObject({
    status_code: 200,
    network: { network_size: 20 },
  });
  expect(await NetworkApi.getValidateHeaders()).toMatchObject({ success: true });
  const before = countRequests('GET /info');
  // The fault applies once, so a hidden retry would succeed. The error result and the count of one
  // more request show that there is none.
  client.network.faults.add({ on: 'GET /info', status: 503, body: { t: 1 }, times: 1 });
  // The server's 503 appears only in the text of the error; `status_code` is 500 whatever is in
  // the answer's body.
  expect(await NetworkApi.getInfo()).toEqual({
    status_code: 500,
    error: 'failed with status 503',
    t: expect.any(Number),
  });
  expect(countRequests('GET /info')).toBe(before + 1);
  // An answer with status 200 but incomplete data gives null and not an error object.
  client.network.faults.add({ on: 'GET /info', status: 200, body: { t: 1, price: {} }, times: 1 });
  expect(await NetworkApi.getInfo()).toBeNull();
});

test('makeRequest rejects after the overall time-out', async () => {
  const { NETWORK_SERVER, NETWORK_SERVER_X_PK } = client.network.deployment;
  const server = new VessaBackendServerApi(
    { name: 'slow', url: `http://${NETWORK_SERVER}`, xPkHex: NETWORK_SERVER_X_PK },
    5000,
    100,
  );
  // The server never answers, so only a time-out can end the request. The expected message differs
  // from that of `startProgressTimeout`, which tells the two time-outs apart.
  client.network.faults.add({ on: 'GET /info', hang: true });
  const request = { path: '/info', method: 'GET', blindSignRequest: false };
  await expect(server.makeRequest(request)).rejects.toThrow('Task timed out');
});

test('sends bytes and headers to a community server, and returns its error if the server accepts only blinded ids', async () => {
  // The file server stands in for a community server here, since the function takes any URL and
  // key.
  const { FILE_SERVER_HOST, FILE_SERVER_X_PK } = client.network.deployment;
  const request = {
    serverUrl: `http://${FILE_SERVER_HOST}`,
    serverPubkey: FILE_SERVER_X_PK,
    method: 'POST',
    blinded: true,
    headers: { 'X-FS-TTL': '60' },
    timeoutMs: 2000,
  };
  const upload = { ...request, endpoint: '/file', bodyBinary: content };
  expect(await sendBinaryViaOnionV4ToTolvan(upload)).toMatchObject({
    status_code: 200,
    body: { expires: expect.any(Number) },
  });

  const body = invalidAuthRequiresBlinding;
  client.network.faults.add({ on: 'POST /file', status: 400, body });
  // The call resolves despite the status 400, and text that is not JSON arrives in `plainText`, so
  // that callers can recognize this error.
  expect(await sendBinaryViaOnionV4ToTolvan(upload)).toMatchObject({
    status_code: 400,
    body: { plainText: body },
  });
});

test('keeps the onion path if a server does not exist, but replaces a stopped node of the path', async () => {
  const { FILE_SERVER_X_PK } = client.network.deployment;
  const ask = () =>
    OnionSending.sendViaOnionV4ToNonSnodeWithRetries(
      FILE_SERVER_X_PK,
      new URL('http://nobody.devnet.test/'),
      { useV4: true },
      true,
      undefined,
      2000,
      FetchDestination.TOLVAN,
      'test',
    );
  // Leaves exactly one path, so that the requests below must use it. With the paths A, B and C,
  // `splice` returns B and C and leaves A, which the next line replaces with B. This needs at
  // least two paths.
  const [path] = onionPaths.splice(1);
  onionPaths[0] = path;
  await expect(ask()).rejects.toThrow('ENETUNREACH');
  expect(onionPaths).toEqual([path]);

  const lost = client.network.nodes.find(({ key }) => key === path[2].pubkey_ed25519)!;
  await lost.stop();
  // The error is the same as before, because the request gets past the stopped node on a repaired
  // path and then fails at the missing server.
  await expect(ask()).rejects.toThrow('ENETUNREACH');
  // Started again before the last check, so that a failure there does not leave the shared network
  // without this node.
  await lost.start();
  // Only the last node is replaced; the first two stay in their places.
  expect(onionPaths).toEqual([[path[0], path[1], expect.not.objectContaining(lost.snode)]]);
});

test('finds the file server by the exact host of the URL', () => {
  const targetOf = (url: string) => FS.fileUrlToFileTarget(url);
  expect(targetOf('http://files.devnet.test:8080/file/1#d')).toBe('DEFAULT');
  expect(targetOf('http://files2.devnet.test/file/1')).toBe('VELTRO');
  // The first host begins with the server's name and the second ends with it, so comparing only a
  // part of the host would accept one of them. The last is no URL at all.
  for (const url of ['http://files.devnet.test.example/1', 'http://my-files.devnet.test/1', 'x']) {
    expect(() => targetOf(url)).toThrow(`"${url}"`);
  }
  const roomFile = `https://${client.network.deployment.TOLVAN_DOMAIN}/room/lagos/file/1`;
  expect(() => new FileFromFileServerDetails(roomFile)).toThrow('not a file server url');
});

const key = 'ab'.repeat(32);
// Each row breaks one rule: the key is missing, the URL has a path, the protocol is not HTTP, or
// the key has 63 characters instead of 64.
test.each([
  ['http://a:1', undefined, 'must be set together'],
  ['http://a/b', key, 'must look like'],
  ['ftp://a', key, 'must look like'],
  ['http://a:1', key.slice(1), 'must be a 64-character hex'],
])('a test server at %s with key %s is refused', (url, edPk, reason) => {
  expect(() => readTestServer(url, edPk)).toThrow(reason);
});

test('readTestServer returns the URL and both keys of the test server, or null if none is set', async () => {
  const { FILE_SERVER_ED_PK, FILE_SERVER_X_PK } = client.network.deployment;
  // Spaces around the URL and its final slash are removed, and the key is returned in lower case.
  expect(readTestServer(' http://a:1/ ', FILE_SERVER_ED_PK.toUpperCase())).toMatchObject({
    url: 'http://a:1',
    edPk: FILE_SERVER_ED_PK,
    xPk: FILE_SERVER_X_PK,
  });
  const bad = readTestServer('http://a:1', '00'.repeat(32))!;
  // The X25519 key is derived when `xPk` is read, not by `readTestServer`, so the error appears
  // only on access.
  expect(() => bad.xPk).toThrow('cannot be converted to X25519');
  expect(readTestServer()).toBeNull();
});
