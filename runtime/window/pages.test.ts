/*
 * Runs code in the pages of an open window and checks what they may do: other servers, local
 * files, the mouse lock and the screen stay out of reach, while WebRTC and partial files work. The
 * tests share one fixture and one window. Code goes to the page as text through
 * `window.call('run', ...)`, which passes further arguments on as `args`. A second server on this
 * computer plays the outside world and notes whatever reaches it.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Fixture, type FixtureWindow, startFixture } from '../testing/fixture';

/**
 * Nothing empties this list, so a request that gets through in one case also fails the network
 * cases after it.
 */
const heard: string[] = [];
const outside = createServer((request, response) => {
  heard.push(`${request.method} ${request.url}`);
  response.setHeader('access-control-allow-origin', '*').end('reached');
});
// The handshake of a WebSocket arrives here and not in the handler above. Destroying the socket
// makes `onclose` fire in the page, so the case would end even if the connection got this far.
outside.on('upgrade', ({ url }, socket) => {
  heard.push(`upgrade ${url}`);
  socket.destroy();
});

/** The first script of this page notes whether it can already send messages. */
const EARLY_PAGE = `<!doctype html><title>Early</title>
  <script>globalThis.canSend = 'sendToMainProcess' in globalThis</script>
  <script type="module" src="/page.js"></script>`;

let fixture: Fixture;
let window: FixtureWindow;

beforeAll(async () => {
  // `String` turns a failed request into text, so the worker answers either way and the test
  // doesn't wait forever.
  const workerCode = `onmessage = async ({ data }) => postMessage(await fetch(data).then(r => r.text(), String))`;
  const headers = {
    'content-type': 'text/javascript',
    'cross-origin-embedder-policy': 'require-corp',
  };
  fixture = await startFixture({
    files: {
      '/worker.js': { headers, body: workerCode },
      '/early': { headers: { 'content-type': 'text/html' }, body: EARLY_PAGE },
      '/film': { headers: { 'content-type': 'video/webm' }, body: '0123456789' },
    },
  });
  window = await fixture.openWindow();
  await new Promise<void>(resolve => outside.listen(0, '127.0.0.1', resolve));
});
afterAll(async () => {
  outside.close();
  await fixture.stop();
});

/**
 * Follows code that creates `element`. A picture starts to load as soon as `src` is set, but its
 * events cannot fire before the running script pauses, so these handlers are in time. Failure
 * resolves as well, because a refused request is the expected result.
 */
const LOAD = `const done = new Promise(resolve => { element.onload = element.onerror = resolve });
  document.body.append(element);
  await done;`;

// Where the page can tell that an attempt has ended, the code waits for it, so that `heard` is not
// checked too early. Leaving has no such signal and gets 100 ms instead.
test.each([
  ['fetch', `await fetch(args[0]).catch(() => {})`],
  [
    'a WebSocket',
    `const socket = new WebSocket(args[0].replace('http', 'ws'));
    await new Promise(resolve => { socket.onclose = resolve })`,
  ],
  ['a picture', `const element = new Image(); element.src = args[0]; ${LOAD}`],
  ['a frame', `const element = document.createElement('iframe'); element.src = args[0]; ${LOAD}`],
  ['a beacon', `navigator.sendBeacon(args[0], 'text')`],
  [
    'a worker',
    `const worker = new Worker('/worker.js');
    const done = new Promise(resolve => { worker.onmessage = resolve });
    worker.postMessage(args[0]);
    await done`,
  ],
  ['a new window', `if (window.open(args[0])) throw new Error('A window opened')`],
  ['leaving', `location.href = args[0]; await new Promise(resolve => setTimeout(resolve, 100))`],
])('a page cannot access the network with %s', async (_, code) => {
  const { port } = outside.address() as AddressInfo;
  await window.call('run', code, `http://127.0.0.1:${port}/`);
  expect(heard).toEqual([]);
  // Matters most for "leaving": the refused navigation must keep the old page, not replace it with
  // an error page.
  expect(await window.call('run', 'return location.href')).toBe('https://fixture.example/');
});

test('the first script of a page can already send messages to the main process', async () => {
  const answers: unknown[] = [];
  // A single window could have been lucky.
  for (let count = 0; count < 8; count++) {
    const early = await fixture.openWindow({ page: '/early' });
    // The first script stored `canSend` when it ran, so asking now still tells how things were at
    // that moment.
    answers.push(await early.call('run', 'return canSend'));
    await early.destroy();
  }
  expect(answers).toEqual(Array(8).fill(true));
});

test('a page can neither lock the mouse nor record the screen', async () => {
  const answers = await window.call(
    'run',
    `return Promise.all([
      document.body.requestPointerLock().catch(String),
      navigator.mediaDevices.getDisplayMedia().catch(String),
    ])`,
  );
  // Each refusal names the missing right: the sandbox lacks `allow-pointer-lock`, and the
  // permissions policy denies `display-capture`. Had a request succeeded, its result would not be
  // a string and could not match.
  expect(answers).toEqual([
    expect.stringContaining('allow-pointer-lock'),
    expect.stringContaining('display-capture'),
  ]);
});

test('a page cannot read local files', async () => {
  const read = window.call('run', `return fetch('file:///etc/hostname').then(r => r.text())`);
  await expect(read).rejects.toBeInstanceOf(TypeError);
});

// Both ends are in the same page and hand each other their candidates directly. The data channel
// must exist before the offer is made, or the offer would not include it. The callee can only
// create its answer once it has the offer.
test('a page can open WebRTC connections, which calls need', async () => {
  const answer = await window.call(
    'run',
    `const caller = new RTCPeerConnection(), callee = new RTCPeerConnection();
    caller.onicecandidate = ({ candidate }) => callee.addIceCandidate(candidate);
    callee.onicecandidate = ({ candidate }) => caller.addIceCandidate(candidate);
    const channel = caller.createDataChannel('test');
    const heard = new Promise(resolve => {
      callee.ondatachannel = event => { event.channel.onmessage = ({ data }) => resolve(data) };
    });
    channel.onopen = () => channel.send('hello');
    await caller.setLocalDescription();
    await callee.setRemoteDescription(caller.localDescription);
    await callee.setLocalDescription();
    await caller.setRemoteDescription(callee.localDescription);
    return heard`,
  );
  expect(answer).toBe('hello');
});

// Each digit of the film equals its offset, so the text shows which bytes were sent. For
// "bytes=-2", the start is 10 - 2 = 8 and the end is the size, which gives "8-9/10". For
// "bytes=10-", the start equals the size, so nothing is left to send and the status is 416.
test.each([
  ['bytes=2-4', 206, 'bytes 2-4/10', '234'],
  ['bytes=7-', 206, 'bytes 7-9/10', '789'],
  ['bytes=-2', 206, 'bytes 8-9/10', '89'],
  ['bytes=10-', 416, 'bytes */10', ''],
])('answers a request for part of a file (%s)', async (range, ...expected) => {
  const answer = await window.call(
    'run',
    `const response = await fetch('/film', { headers: { range: args[0] } });
    return [response.status, response.headers.get('content-range'), await response.text()]`,
    range,
  );
  expect(answer).toEqual(expected);
});
