/*
 * Tests what is hidden in texts and log lines. `prepareRedaction` stores its settings for the
 * whole module, so they stay in force until the next call, also across tests. The last two tests
 * rely on the settings that the test before them has left.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { stringify } from '../shared/config_records';
import { cleanArgs, excerpt } from './logger';
import { prepareRedaction, redactAll } from './privacy';

const id = `05${'ab'.repeat(32)}`;
const secretKey = 'c1'.repeat(64);

afterEach(() => vi.unstubAllEnvs());

test('hides addresses, ids and the application’s folder', () => {
  prepareRedaction('C:\\my app');
  const cases = [
    [`${id} ${id} end`, '[REDACTED] [REDACTED] end'],
    [`to 03${id.slice(2)}.`, 'to [REDACTED].'],
    [`_${id} ${id}a`, `_${id} ${id}a`],
    [id.slice(2), id.slice(2)],
    ['start https://a.example:80/x?y#z end', 'start [REDACTED] end'],
    ['http://localhost/', 'http://localhost/'],
    ['10.0.0.1:22 10.0.0.2', '[REDACTED]:22 [REDACTED]'],
    ['1.2.3.4.5 256.1.1.1 10.20.30.400 1.2.3', '[REDACTED].5 2[REDACTED] [REDACTED]0 1.2.3'],
    ['C:\\my app\\a C:\\\\my app\\\\a', '[REDACTED]\\a [REDACTED]\\\\a'],
    ['C:%5Cmy%20app/a', '[REDACTED]/a'],
  ];
  for (const [text, expected] of cases) {
    expect(redactAll(text), text).toBe(expected);
  }
  // The plus sign must be matched literally. As a pattern operator it would match "/opt/aab" and
  // miss the real path.
  prepareRedaction('/opt/a+b');
  expect(redactAll('/opt/a+b/x \\opt\\a+b /opt/aab')).toBe('[REDACTED]/x [REDACTED] /opt/aab');
});

test('keeps the script and the line in the call stack of a page', () => {
  prepareRedaction('/opt/a', 'https://pages.example');
  const stack = `Error: no answer from https://a.example/b.js:1
    at send (https://pages.example/start-A_1.js:12:345)`;
  expect(redactAll(stack)).toBe(`Error: no answer from [REDACTED]
    at send ([REDACTED]/start-A_1.js:12:345)`);
  // Without ".js:" and a digit after the path, the whole address is hidden, even on the page's own
  // origin.
  expect(redactAll('https://pages.example/user-data/a.png')).toBe('[REDACTED]');
});

test('removes secrets from all log lines, even from those for developers', () => {
  // Must come before `prepareRedaction`, which reads the environment only when it is called.
  vi.stubEnv('NODE_APP_INSTANCE', 'devprod');
  prepareRedaction('/opt/a');
  // In hex this key has 64 digits, too few for the pattern for long hex values. It is found only
  // by the label before it.
  const key = Uint8Array.from({ length: 32 }, (_, i) => i);
  const hex = Buffer.from(key).toString('hex');

  // A value that ends in a backslash hides the rest of the text, because its closing quote looks
  // escaped.
  const cases: Array<[args: unknown[], expected: string]> = [
    [['a', 1, { x: 1 }, [2]], 'a 1 {"x":1} [2]'],
    [[], ''],
    [[undefined, () => {}], '[object Undefined] [object Undefined]'],
    [[{ key, buffer: Buffer.from(key) }], '{"key":"Uint8Array(32)","buffer":"Buffer(32)"}'],
    [[stringify({ key })], '{\n  "key": "Uint8Array(32)"\n}'],
    [[JSON.stringify({ key })], '{"key":[REDACTED]}'],
    [[{ newPassword: 'a"b', n: 1 }], '{"newPassword":"[REDACTED]","n":1}'],
    [[{ password: 'a\\' }], '{"password":"[REDACTED]'],
    [
      [{ body: JSON.stringify({ mnemonic: 'a "b" c', n: 1 }) }],
      '{"body":"{\\"mnemonic\\":\\"[REDACTED]\\",\\"n\\":1}"}',
    ],
    [[`signed with ${secretKey}`], 'signed with [REDACTED]'],
    [[`PRAGMA key = "x'${hex}'"`], `PRAGMA key = "[REDACTED]'"`],
    [[`http://a.example/file/1#d&e=${hex}`], 'http://a.example/file/1#d[REDACTED]'],
  ];
  for (const [args, expected] of cases) {
    expect(cleanArgs(args)).toBe(expected);
  }
  expect(cleanArgs([id, '10.0.0.1'])).toBe(`${id} 10.0.0.1`);

  vi.unstubAllEnvs();
  prepareRedaction('/opt/a');
  expect(cleanArgs([id, { ip: '10.0.0.1' }])).toBe('[REDACTED] {"ip":"[REDACTED]"}');
});

test('cleans and shortens texts quickly, even those that were crafted to take long', () => {
  const texts = ['\\'.repeat(200_000), `"${'password'.repeat(25_000)}`, '0'.repeat(200_000)];
  // Measures processor time in microseconds, so that other processes don't matter. The limit is
  // two seconds.
  const start = process.cpuUsage();
  for (const text of texts) expect(cleanArgs([text]).length).toBeLessThan(11_000);
  expect(process.cpuUsage(start).user).toBeLessThan(2_000_000);
  expect(excerpt({ key: 'ab'.repeat(32), body: 'x'.repeat(1000) })).toMatch(
    /^{"key":"\(\.\.\.ababab\)","body":"x{270,}… \(\d+ characters\)$/,
  );
  expect(excerpt('ab'.repeat(64))).toBe('(...abababab)');
});

test('logs the message and the stack of errors', () => {
  const error = new Error('no route');
  expect(cleanArgs(['failed', error])).toContain('failed Error: no route\n');
  expect(cleanArgs([{ error }])).toContain('Error: no route');
});
