import { expect, test } from 'vitest';
import { encodeV4Request, OnionV4 } from './onionv4';
import { buildSendViaOnionPayload, describeServer } from './server_request';

const encode = (text: string) => new TextEncoder().encode(text);
const decode = (bytes: Uint8Array) => new TextDecoder().decode(bytes);

test.each([
  ['no body', undefined, ''],
  ['an empty text', '', ''],
  ['no bytes', new Uint8Array(0), '0:'],
  ['a text', 'é', '2:é'],
])('encodes a request with %s', (_, body, end) => {
  const info = '{"endpoint":"/room/😀","headers":{"a":"b"},"method":"GET"}';
  const request = { method: 'GET', endpoint: '/room/😀', headers: { a: 'b' }, body };
  expect(decode(encodeV4Request(request))).toBe(`l${encode(info).length}:${info}${end}e`);
});

const json = '{"code":200,"headers":{"content-type":"application/json"}}';
const text = '{"code":400,"headers":{"content-type":"text/plain; charset=utf-8"}}';

test.each([
  ['JSON', `l${json.length}:${json}8:{"a":[]}e`, { a: [] }, '{"a":[]}'],
  ['text', `l${text.length}:${text}3:a:be`, { plainText: 'a:b' }, 'a:b'],
  ['no content type', 'l12:{"code":200}2::ee', undefined, ':e'],
  ['no body', 'l12:{"code":200}e', undefined, ''],
])('decodes an answer with %s', (_, answer, body, bytes) => {
  const decoded = OnionV4.decodeV4Response({ bodyBinary: encode(answer) });
  expect(decoded?.body).toEqual(body);
  expect(decode(decoded!.bodyBinary)).toBe(bytes);
});

test.each([
  '',
  'l',
  '12:{"code":200}e',
  'l12:{"code":200}',
  'lx:{}e',
  'l2:{]e',
  'l12:{"code":200}9:ae',
  `l${json.length}:${json}2:{]e`,
])('returns undefined for the invalid answer "%s"', answer => {
  expect(OnionV4.decodeV4Response({ bodyBinary: encode(answer) })).toBeUndefined();
});

test('splits a URL into the path for the server, and host, protocol and port for the last node of the onion path', () => {
  const room = 'http://a.example:8080/room/r%20s/';
  const endpointOf = (url: string) =>
    buildSendViaOnionPayload(new URL(url), { useV4: true }).endpoint;
  expect(endpointOf(`${room}file/1?x=%F0%9F%98%80#p=key`)).toBe(
    '/room/r%20s/file/1?x=%F0%9F%98%80',
  );
  expect(endpointOf(`${room}reaction/1/😀`)).toBe('/room/r s/reaction/1/😀');
  expect(describeServer(new URL(room))).toEqual({
    host: 'a.example',
    protocol: 'http',
    port: 8080,
  });
  expect(describeServer(new URL('http://a.example'))).toMatchObject({ port: 80 });
  expect(describeServer(new URL('https://a.example:8080'))).toEqual({ host: 'a.example' });
});
