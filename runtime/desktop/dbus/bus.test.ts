import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestBus } from '../../testing/bus';
import { Bus } from './bus';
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
  other.export('/echo', { 'test.Echo': { methods: { Echo: (got: unknown) => [signature, got] } } });
  const echo = { destination: other.name, path: '/echo', interface: 'test.Echo' };
  expect(await bus.call(echo, 'Echo', signature, value)).toEqual([value]);
});

test('delivers signals to listeners, and keeps the names of errors', async () => {
  const heard: unknown[] = [];
  const filter = { path: '/news', interface: 'test.News', member: 'Told' };
  const stop = await bus.listen(filter, (...news: unknown[]) => heard.push(news));
  other.signal(filter, 'si', 'first', 1);
  other.signal({ ...filter, path: '/other' }, 's', 'elsewhere');
  await expect.poll(() => heard).toEqual([['first', 1]]);
  stop();

  const nobody = { destination: 'test.Nobody', path: '/', interface: 'test.Nobody' };
  await expect(bus.call(nobody, 'Ask')).rejects.toMatchObject({
    code: 'org.freedesktop.DBus.Error.ServiceUnknown',
  });
  const unknown = { destination: other.name, path: '/', interface: 'test.Echo' };
  await expect(bus.call(unknown, 'Missing')).rejects.toMatchObject({
    code: 'org.freedesktop.DBus.Error.UnknownMethod',
  });
});

test('rejects open calls when the bus closes', async () => {
  const lonely = await Bus.open('session');
  const self = { destination: lonely.name, path: '/', interface: 'test.Echo' };
  const answer = lonely.call(self, 'Ask');
  lonely.close();
  await expect(answer).rejects.toThrow('closed');
  await expect(lonely.call(self, 'Ask')).rejects.toThrow('closed');
});
