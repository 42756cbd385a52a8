import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { pipeline } from 'node:stream';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { AbortError } from '../util/retry';
import { getAnswerPatience, isConnectionSlow, measureSpeed } from './connection_speed';
import { FetchDestination, type FetchOptions, insecureNodeFetch } from './insecure_node_fetch';
import { isNetworkOnline, publishIsOnline, watchForOutage } from './onions/network_status';
import { openHttp } from './page_http';
import { retryWhileOnline } from './retry_while_online';
import { connectHttp } from './testing/connect_http';

const { SERVICE_NODE, SEED_NODE, VESSA_SERVER, TOLVAN, PUBLIC } = FetchDestination;
const ENDLESS = 0;
/** Returns a web page. */
const LOGIN_PAGE = 203;
/** Never answers. */
const HANGING = 1;

const server = createServer(({ url = '' }, response) => {
  const status = Number(url.slice(1));
  if (status === HANGING) return;
  if (status === ENDLESS) pipeline(writeForever(), response, () => {});
  else {
    if (status === LOGIN_PAGE) response.setHeader('content-type', 'text/html; charset=utf-8');
    response.writeHead(status, { location: '/200' }).end('0123456789');
  }
});
let closeHttp: () => Promise<void>;

beforeAll(async () => {
  closeHttp = await connectHttp({ SEED_CERTIFICATES: {} });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
});
afterAll(async () => {
  await closeHttp();
  server.close();
});

afterEach(() => vi.unstubAllGlobals());

function* writeForever() {
  while (true) yield Buffer.alloc(1_000_000);
}

function ask(status: number, destination = SERVICE_NODE, fetchOptions: FetchOptions = {}) {
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/${status}`;
  return insecureNodeFetch({ url, fetchOptions, destination, caller: 'test' });
}

test('counts this computer as online only after a service node has answered successfully', async () => {
  for (const [status, destination, isOnline] of [
    [200, PUBLIC, false],
    [502, SERVICE_NODE, false],
    [200, SERVICE_NODE, true],
    [502, SERVICE_NODE, true],
  ] as const) {
    expect((await ask(status, destination)).status).toBe(status);
    expect(isNetworkOnline()).toBe(isOnline);
  }
});

test('counts this computer as offline if the login page of a Wi-Fi network answers instead of a node', async () => {
  publishIsOnline(true);
  await expect(ask(LOGIN_PAGE)).rejects.toMatchObject({ code: 'EHOSTUNREACH' });
  expect(isNetworkOnline()).toBe(false);
  expect((await ask(LOGIN_PAGE, PUBLIC)).status).toBe(LOGIN_PAGE);
});

test("while requests succeed, ignores the system's report that there is no network", async () => {
  vi.stubGlobal('navigator', { onLine: false });
  await ask(200);
  const deadHost = { url: 'http://127.0.0.1:1/', fetchOptions: {}, caller: 'test' };
  for (const destination of [SERVICE_NODE, PUBLIC]) {
    const isNetworkGone = watchForOutage();
    const answer = insecureNodeFetch({ ...deadHost, destination });
    await expect(answer).rejects.toMatchObject({ code: 'ECONNREFUSED' });
    expect([isNetworkOnline(), isNetworkGone()]).toEqual([true, false]);
  }
});

test('counts the connection as slow if a long upload is not answered in time, but not if a short one is not', async () => {
  for (const [bytes, isSlow] of [
    [3000, false],
    [30_000, true],
  ] as const) {
    const late = ask(HANGING, SERVICE_NODE, { body: new Uint8Array(bytes), timeoutMs: 100 });
    await expect(late).rejects.toMatchObject({ code: 'ETIMEDOUT' });
    expect(isConnectionSlow()).toBe(isSlow);
  }
  // Does not wait longer for short answers while they arrive soon.
  await (await ask(200, SERVICE_NODE, { timeoutMs: 10_000 })).text();
  expect(getAnswerPatience(10_000, 0)).toBe(10_000);
  expect(getAnswerPatience(10_000, 30_000)).toBeGreaterThan(30_000);
  measureSpeed(1_000_000, 1);
});

test('does not follow redirects of nodes', async () => {
  const answers = [SERVICE_NODE, SEED_NODE, VESSA_SERVER, TOLVAN, PUBLIC].map(to => ask(307, to));
  expect((await Promise.all(answers)).map(({ status }) => status)).toEqual([
    307, 307, 307, 307, 200,
  ]);
});

test('stops reading a response that is too long', async () => {
  expect(await (await ask(200, PUBLIC, { size: 10 })).text()).toBe('0123456789');
  const tooLong = await ask(200, PUBLIC, { size: 9 });
  expect([tooLong.status, tooLong.ok, tooLong.headers.has('date')]).toEqual([200, true, true]);
  await expect(tooLong.text()).rejects.toThrow('more than 9 bytes');
  await expect((await ask(ENDLESS)).text()).rejects.toThrow('more than 33554432 bytes');
});

test.each([
  ['ECONNREFUSED', true],
  ['ETIMEDOUT', true],
  ['ENETUNREACH', false],
  ['EHOSTUNREACH', false],
])('after the error %s, we count as online: %s', async (code, isOnline) => {
  publishIsOnline(true);
  openHttp(() => Promise.reject(Object.assign(new Error('failed'), { code })));
  await expect(ask(200, PUBLIC)).rejects.toMatchObject({ code });
  expect(isNetworkOnline()).toBe(isOnline);
});

test.each([
  ['EHOSTUNREACH', SERVICE_NODE, true, 2],
  ['ENETUNREACH', PUBLIC, true, 2],
  ['ENETUNREACH', SERVICE_NODE, true, 1],
  ['ECONNREFUSED', SEED_NODE, true, 2],
  ['ECONNREFUSED', SERVICE_NODE, false, 2],
  ['ECONNREFUSED', SEED_NODE, false, 1],
])(
  'after the error %s (destination: %s, online before: %s), makes %s attempts',
  async (code, destination, wasOnline, attempts) => {
    publishIsOnline(wasOnline);
    const error = Object.assign(new Error('failed'), { code });
    openHttp(() => Promise.reject(error));
    const codes: unknown[] = [];
    const askOnce = () =>
      ask(200, destination).catch(thrown => {
        codes.push(thrown.code);
        throw thrown;
      });
    const options = { name: 'test', retries: 1, minTimeout: 0 };
    await expect(retryWhileOnline(askOnce, options)).rejects.toBe(error);
    expect(codes).toHaveLength(attempts);

    // `retryWhileOnline` throws the original error, because an `AbortError` would also stop outer retry
    // loops.
    const abort = () => Promise.reject(new AbortError(error));
    await expect(retryWhileOnline(abort, options)).rejects.toBe(error);
  },
);
