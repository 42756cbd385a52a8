/*
 * Tests the D-Bus connection against a test bus and, for byte order and a failed login, against
 * handmade input. Two connections of this process, `bus` and `other`, play two programs: one calls
 * or listens while the other exports methods or sends signals. Tests that close or stall a
 * connection open their own, because the shared pair has to last until the end.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { startTestBus } from '../../testing/bus';
import { Bus } from './bus';
import { type Message, unpackMessages } from './message';
import { Variant } from './values';

let stopBus: () => Promise<void>;
let bus: Bus;
let other: Bus;

beforeAll(async () => {
  stopBus = await startTestBus();
  [bus, other] = await Promise.all([Bus.open('session'), Bus.open('session')]);
});
afterAll(async () => {
  bus.close();
  other.close();
  await stopBus();
});

// The values cover edge cases of packing: 2n ** 40n needs more than 32 bits, an empty array still
// has a length, and `toEqual` tells -0 from 0.
test.each<[string, unknown]>([
  [
    'a{sv}',
    new Map<string, Variant>([
      ['é', new Variant('u', 7)],
      ['list', new Variant('ax', [-1n, 2n ** 40n])],
    ]),
  ],
  [
    '(yba(sd)o)',
    [
      255,
      true,
      [
        ['', 1.5],
        ['x'.repeat(1000), -0],
      ],
      '/a/b',
    ],
  ],
  ['(iiibiiay)', [2, 1, 8, true, 8, 4, new Uint8Array([1, 2, 3])]],
  ['a(nqt)', []],
  ['v', new Variant('a{s(ii)}', new Map([['a', [1, -2]]]))],
])('sends %s over the bus unchanged', async (signature, value) => {
  // The first element of a result is its signature, so the same signature packs the value on the
  // way there and back. Each case replaces the export of the case before.
  other.export('/echo', { 'test.Echo': { methods: { Echo: (got: unknown) => [signature, got] } } });
  const echo = { destination: other.name, path: '/echo', interface: 'test.Echo' };
  expect(await bus.call(echo, 'Echo', signature, value)).toEqual([value]);
});

test('reads a message in the byte order that its sender chose', () => {
  // The first byte, "B" in ASCII, announces big-endian numbers. The last number, 0x37 or 55, is
  // the length of the header fields: three of 16 bytes with their padding, and 7 bytes for the
  // signature. Change it together with them.
  const fixedPart = '42040101 00000004 00000001 00000037';
  const path = '01016f00 00000002 2f6100 0000000000';
  const interfaceName = '02017300 00000003 612e4200 00000000';
  const member = '03017300 00000001 4300 000000000000';
  const signatureAndBody = '08016700 017500 00 00000007';
  const hex = [fixedPart, path, interfaceName, member, signatureAndBody].join('');
  const bytes = Buffer.from(hex.replaceAll(' ', ''), 'hex');

  const received: Message[] = [];
  // Two whole messages and the start of a third arrive at once. The 20 bytes of the third must
  // come back as the rest, to be joined with later data.
  const rest = unpackMessages(Buffer.concat([bytes, bytes, bytes.subarray(0, 20)]), message => {
    received.push(message);
  });
  const signal = { type: 4, serial: 1, path: '/a', interface: 'a.B', member: 'C', body: [7] };
  expect(received).toMatchObject([signal, signal]);
  expect(rest).toHaveLength(20);
});

test('delivers signals to listeners, and rejects failed calls with the name of the error', async () => {
  const heard: unknown[] = [];
  const filter = { path: '/news', interface: 'test.PageEvents', member: 'Told' };
  const stop = await bus.listen(filter, (...news: unknown[]) => heard.push(news));
  other.signal(filter, 'si', 'first', 1);
  // Differs from the filter only in its path, so the listener must not hear it.
  other.signal({ ...filter, path: '/other' }, 's', 'elsewhere');
  await expect.poll(() => heard).toEqual([['first', 1]]);
  stop();

  const nobody = { destination: 'test.Nobody', path: '/', interface: 'test.Nobody' };
  await expect(bus.call(nobody, 'Ask')).rejects.toMatchObject({
    code: 'org.freedesktop.DBus.Error.ServiceUnknown',
  });
  // The bus finds this program, but nothing is exported at "/", so the error comes from the
  // program itself.
  const unknown = { destination: other.name, path: '/', interface: 'test.Echo' };
  await expect(bus.call(unknown, 'Missing')).rejects.toMatchObject({
    code: 'org.freedesktop.DBus.Error.UnknownMethod',
  });
});

test('rejects unanswered calls when the connection to the bus is closed', async () => {
  const lonely = await Bus.open('session');
  const self = { destination: lonely.name, path: '/', interface: 'test.Echo' };
  const answer = lonely.call(self, 'Ask');
  // Closing rejects the waiting call at once, before its answer can be read.
  lonely.close();
  await expect(answer).rejects.toThrow('closed');
  await expect(lonely.call(self, 'Ask')).rejects.toThrow('closed');
});

test('rejects a call if the other program hangs', async () => {
  const hung = await Bus.open('session');
  // A paused socket reads nothing, so the call reaches this connection but is never answered.
  (hung as unknown as { socket: Socket }).socket.pause();
  // Replace the timers after the connection is open but before the call, which starts its timer at
  // once. The other timing functions stay real, because sockets need them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const answer = bus.call({ destination: hung.name, path: '/', interface: 'test.Echo' }, 'Ask');
  // Attach the expectation before the time advances, or the rejection would have no handler when
  // it happens.
  const isRejected = expect(answer).rejects.toThrow('did not answer in time');
  await vi.advanceTimersByTimeAsync(10_000);
  await isRejected;
  hung.close();
});

test('fails to connect if the bus closes the connection during the login', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'closed-bus-'));
  const socket = path.join(folder, 'socket');
  // Ends the connection on the first bytes of the login, so the client sees it close instead of an
  // answer.
  const server = createServer(client => client.once('data', () => client.end()));
  await new Promise<void>(resolve => server.listen(socket, resolve));
  const address = process.env.DBUS_SYSTEM_BUS_ADDRESS;
  process.env.DBUS_SYSTEM_BUS_ADDRESS = `unix:path=${socket}`;
  await expect(Bus.open('system')).rejects.toThrow('during the login');
  process.env.DBUS_SYSTEM_BUS_ADDRESS = address;
  server.close();
  rmSync(folder, { recursive: true });
});
