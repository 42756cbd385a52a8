/*
 * Checks the conversions between texts and bytes, the two hex parsers, and the helpers that trim
 * or shorten texts. The inputs sit where a simpler implementation would fail, such as long arrays,
 * odd digits and long runs of spaces.
 */
import { expect, test } from 'vitest';
import { HexString } from './hex_strings';
import * as StringUtils from './string';

const { decode, encode, trimWhitespace } = StringUtils;

test('decodes what it has encoded, for all encodings', () => {
  // 20,000 bytes need three pieces of at most 8192, and they contain every byte value.
  const bytes = Uint8Array.from({ length: 20_000 }, (_, i) => i % 256);
  for (const encoding of ['hex', 'base64', 'binary'] as const) {
    expect(new Uint8Array(encode(decode(bytes, encoding), encoding))).toEqual(bytes);
  }
  expect(decode(encode('\uFEFFzażółć 🙂', 'utf8'), 'utf8')).toBe('\uFEFFzażółć 🙂');
  expect(decode(Uint8Array.of(0x0a, 0xff), 'hex')).toBe('0aff');
  expect(decode(Uint8Array.of(0xfb, 0xff), 'base64')).toBe('+/8=');
  // Only the low 8 bits of a character are kept, so U+0100 becomes 0.
  expect(StringUtils.stringToUint8Array('aĀ')).toEqual(Uint8Array.of(97, 0));
});

test('the lenient hex parser stops at an invalid digit, the strict one throws', () => {
  expect(StringUtils.fromHexToArray('0AfFzz01')).toEqual(Uint8Array.of(0x0a, 0xff));
  // The bad digit is at index 3, so only one whole pair precedes it.
  expect(StringUtils.fromHexToArray('0Af g1')).toEqual(Uint8Array.of(0x0a));
  expect(() => StringUtils.fromHex('0af')).toThrow('Illegal str: Length not a multiple of 2');
  for (const text of ['', '0af', 'zz']) {
    expect(() => HexString.fromHexString(text)).toThrow('Not a hex string');
  }
  expect(HexString.fromHexStringNoPrefix('03'.repeat(33))).toHaveLength(32);
  // 64 digits stay whole even if they begin with 03.
  expect(HexString.fromHexStringNoPrefix('03'.repeat(32))).toHaveLength(32);
});

test('removes invisible characters only at the ends of names', () => {
  expect(trimWhitespace(' \u200B\u200E a \u200Bb\u2060\uFEFF\n')).toBe('a \u200Bb');
  expect(trimWhitespace('\u200F \u3000')).toBe('');
  const start = process.cpuUsage();
  expect(trimWhitespace(`a${' '.repeat(300_000)}b`)).toHaveLength(300_002);
  // This is CPU time in microseconds, so waiting for other processes does not count.
  expect(process.cpuUsage(start).user).toBeLessThan(1_000_000);
});

test('shortens keys for log lines', () => {
  expect(StringUtils.ed25519Str(`05${'0'.repeat(56)}12345678`)).toBe('(...12345678)');
  expect(StringUtils.ed25519Str('short')).toBe('(...short)');
});
