import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createServer as createPlainServer, type RequestListener } from 'node:http';
import { createServer } from 'node:https';
import {
  type AddressInfo,
  connect,
  createServer as createMuteServer,
  isIP,
  type LookupFunction,
  type Server,
} from 'node:net';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { collectGarbage } from '../testing/collect_garbage';
import { type Fixture, type FixtureWindow, startFixture } from '../testing/fixture';
import { HttpClient, type TlsProfile } from './http';

// A certificate for "localhost" that is valid until 2120.
const CERTIFICATE = `-----BEGIN CERTIFICATE-----
MIIBZTCCAQqgAwIBAgIBATAKBggqhkjOPQQDAjAUMRIwEAYDVQQDDAlsb2NhbGhv
c3QwIBcNMjAwMTAxMDAwMDAwWhgPMjEyMDAxMDEwMDAwMDBaMBQxEjAQBgNVBAMM
CWxvY2FsaG9zdDBZMBMGByqGSM49AgEGCCqGSM49AwEHA0IABOTVei2g7xpKlw62
C3QchVgFxZPKlGgVxJhEwLBZJ3xXU6CBahHflz/XkWLY18TrqdmhwjsqgjJoIKwE
qSzXZyOjSzBJMBoGA1UdEQQTMBGCCWxvY2FsaG9zdIcEfwAAATAMBgNVHRMEBTAD
AQH/MB0GA1UdDgQWBBSVZUrU1qIF0SaApI1z2C+gge4ERDAKBggqhkjOPQQDAgNJ
ADBGAiEA+5ca6/VixGfMD2EqzFkDBlf1JjvrD19UAllPyp+6NWoCIQCNQTLRADxD
2nluyZHoqXpIhXuvZ9zrF1K6KGwINq7QGg==
-----END CERTIFICATE-----`;
const KEY = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgdjDcAs3wxj9dUEbf
m2+KD/q4S1u51FLXl7MEflFYzBChRANCAATk1XotoO8aSpcOtgt0HIVYBcWTypRo
FcSYRMCwWSd8V1OggWoR35c/15Fi2NfE66nZocI7KoIyaCCsBKks12cj
-----END PRIVATE KEY-----`;

const SLOW_SERVER = `const [host, port] = process.argv.slice(1);
  require('http').createServer((_, response) => response.end('late'))
    .listen({ port, host, backlog: 1 }, function () { console.log(this.address().port); });`;

/** The paths of requests that the server never answers completely. */
const opened: string[] = [];
/** The paths of those that the client has aborted. */
const closed: string[] = [];

const answerRequest: RequestListener = async (request, response) => {
  const { url = '', method, headers } = request;
  if (url === '/echo') {
    const parts: Buffer[] = [];
    for await (const part of request) parts.push(part);
    response.writeHead(201, 'Well Done', { 'X-Mixed-Case': 'yes', 'set-cookie': ['a=1', 'b=2'] });
    response.end(`${method} ${headers.test}:${Buffer.concat(parts)}`);
  } else if (url === '/moved') {
    response.writeHead(302, { location: '/echo' }).end();
  } else {
    if (url === '/slow-body') response.write('first');
    opened.push(url);
    response.once('close', () => closed.push(url));
  }
};
const secureServer = createServer({ cert: CERTIFICATE, key: KEY }, answerRequest);
const plainServer = createPlainServer(answerRequest);

let fixture: Fixture;
let window: FixtureWindow;
let secure: string;
let plain: string;

beforeAll(async () => {
  const refuse = () => Object.assign(new Error('Not the one'), { code: 'OTHER_SERVER' });
  fixture = await startFixture({
    tlsProfiles: {
      unchecked: { rejectUnauthorized: false },
      pinned: { ca: CERTIFICATE },
      pinnedForOther: { ca: CERTIFICATE, checkServerIdentity: refuse },
    },
  });
  window = await fixture.openWindow();
  secure = `https://localhost:${await listen(secureServer)}`;
  plain = `http://127.0.0.1:${await listen(plainServer)}`;
});
afterAll(async () => {
  await fixture.stop();
  secureServer.close();
  plainServer.close();
});

test('sends method, headers and body, and returns the whole response', async () => {
  const answer = await window.call(
    'run',
    `const response = await page.request(args[0], {
      method: 'PUT', headers: { test: 'given' }, body: new Uint8Array([0x41, 0x42]),
    });
    return [response.status, response.statusText, response.headers.get('x-mixed-case'),
      response.headerList.filter(([name]) => name === 'set-cookie').length, await response.text()]`,
    `${plain}/echo`,
  );
  expect(answer).toEqual([201, 'Well Done', 'yes', 2, 'PUT given:AB']);
});

test('follows redirects, or returns them if the page asks for that', async () => {
  const answer = await window.call(
    'run',
    `const followed = await page.request(args[0]);
    const manual = await page.request(args[0], { redirect: 'manual' });
    return [followed.url, manual.status, manual.headers.get('location')]`,
    `${plain}/moved`,
  );
  expect(answer).toEqual([`${plain}/echo`, 302, '/echo']);
});

test.each([
  [undefined, 'DEPTH_ZERO_SELF_SIGNED_CERT'],
  ['unchecked', 201],
  ['pinned', 201],
  ['pinnedForOther', 'OTHER_SERVER'],
])('accepts only certificates that the TLS profile allows (%s)', async (tlsProfile, expected) => {
  const result = window.call(
    'run',
    `return page.request(args[0], args[1]).then(({ status }) => status, ({ code }) => code)`,
    `${secure}/echo`,
    { tlsProfile },
  );
  expect(await result).toBe(expected);
});

test('frees the memory of a finished request before its time-out', async () => {
  const client = new HttpClient();
  const measureAfter = async (requests: number) => {
    for (let done = 0; done < requests; done += 1) {
      const options = { url: `${plain}/echo`, method: 'GET', headers: [], timeoutMs: 60_000 };
      await text((await client.request({ ...options, redirect: 'follow' })).body);
    }
    collectGarbage();
    return process.memoryUsage().heapUsed;
  };
  const before = await measureAfter(300);
  const perRequest = ((await measureAfter(1000)) - before) / 1000;
  await client.close();
  expect(perRequest).toBeLessThan(1500);
});

test.each(['/silent', '/slow-body'])('a request for %s ends on a time-out or abort', async path => {
  opened.length = closed.length = 0;
  const collection = setInterval(collectGarbage, 100);
  const failures = await window.call(
    'run',
    `const read = options => page.request(args[0], options).then(response => response.text())
      .catch(({ name, code }) => [name, code]);
    const abort = new AbortController();
    setTimeout(() => abort.abort(), 500);
    return Promise.all([read({ timeoutMs: 500 }), read({ signal: abort.signal })])`,
    plain + path,
  );
  clearInterval(collection);
  expect(failures).toEqual([
    ['TimeoutError', 'ETIMEDOUT'],
    ['AbortError', DOMException.ABORT_ERR],
  ]);
  // On a busy machine, a request may end before it has reached the server.
  await expect.poll(() => closed).toEqual(opened);
});

test('rejects with an AbortError if a request is aborted at once', async () => {
  const failure = await window.call(
    'run',
    `const abort = new AbortController();
    const request = page.request(args[0], { signal: abort.signal });
    abort.abort();
    return request.then(({ status }) => status, ({ name }) => name)`,
    `${plain}/echo`,
  );
  expect(failure).toBe('AbortError');
});

test('the time-out also ends requests that are still connecting', async () => {
  const mute = createMuteServer(socket => socket.on('error', () => {}));
  const url = `https://127.0.0.1:${await listen(mute)}/`;
  const start = Date.now();
  const request = window.call('run', `await page.request(args[0], { timeoutMs: 100 })`, url);
  await expect(request).rejects.toMatchObject({ code: 'ETIMEDOUT' });
  // The library itself would try to connect for ten seconds.
  expect(Date.now() - start).toBeLessThan(8000);
  mute.close();
});

test('aborts the requests of a page when it is reloaded', async () => {
  opened.length = closed.length = 0;
  await window.call('run', `await page.request(args[0])`, `${plain}/slow-body`);
  await window.reload();
  await expect.poll(() => closed).toEqual(['/slow-body']);
});

test('passes the error code of a failed connection on to the page', async () => {
  const unused = createPlainServer();
  const port = await listen(unused);
  await new Promise(resolve => unused.close(resolve));
  const failed = window.call('run', `await page.request(args[0])`, `http://localhost:${port}/`);
  await expect(failed).rejects.toMatchObject({ code: 'ECONNREFUSED' });
});

test.each([
  ['refuses connections', '::1'],
  ['never answers', '127.0.0.2'],
])('connects to a slow address if the other address of the host %s', async (_what, other) => {
  const slow = await startStandingServer('127.0.0.1');
  const dead = other === '::1' ? undefined : await startStandingServer(other, slow.port);
  setTimeout(() => slow.process.kill('SIGCONT'), 300);
  const lookup: LookupFunction = (_host, _options, found) =>
    found(null, [
      { address: '127.0.0.1', family: 4 },
      { address: other, family: isIP(other) },
    ]);
  const client = new HttpClient({ twoAddresses: { lookup } as TlsProfile });
  const url = `http://slow.example:${slow.port}/`;
  const options = { method: 'GET', headers: [], redirect: 'manual' as const, timeoutMs: 8000 };
  const response = await client.request({ ...options, url, tlsProfile: 'twoAddresses' });
  expect(await text(response.body)).toBe('late');
  await client.close();
  slow.end();
  dead?.end();
});

/** Starts a server that stands still: its queue is full, so that nobody else can connect. */
async function startStandingServer(host: string, wantedPort = 0) {
  const server = spawn(process.execPath, ['-e', SLOW_SERVER, host, String(wantedPort)], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const [line] = await once(server.stdout, 'data');
  const port = Number(line);
  server.kill('SIGSTOP');
  const others = [1, 2, 3].map(() => connect(port, host).on('error', () => {}));
  await once(others[0], 'connect');
  const end = () => {
    for (const socket of others) socket.destroy();
    server.kill('SIGKILL');
  };
  return { port, process: server, end };
}

test('sends requests with and without TLS through the proxy in HTTPS_PROXY', async () => {
  const asked: string[] = [];
  const proxy = createPlainServer().on('connect', ({ url = '' }, socket) => {
    asked.push(url);
    socket.end();
  });
  const port = await listen(proxy);
  const options = { method: 'GET', headers: [], redirect: 'manual' as const };
  for (const address of [`http://127.0.0.1:${port}`, `127.0.0.1:${port}`]) {
    vi.stubEnv('HTTPS_PROXY', address);
    const client = new HttpClient();
    for (const url of ['https://node.example/', 'http://seed.example/']) {
      await expect(client.request({ ...options, url })).rejects.toThrow();
    }
    expect(asked.splice(0)).toEqual(['node.example:443', 'seed.example:80']);
    await client.close();
  }
  vi.unstubAllEnvs();
  proxy.close();
});

function listen(server: Server): Promise<number> {
  return new Promise(resolve => {
    server.listen(0, '127.0.0.1', () => resolve((server.address() as AddressInfo).port));
  });
}
