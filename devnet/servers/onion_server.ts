/**
 * A server that clients reach through the onion network. Requests are encrypted for its key, and it encrypts
 * the answers.
 *
 * A decrypted request or answer is a list of a JSON record and the body, if there is one. For example,
 * `l7:{"a":1}5:Helloe` contains the record `{"a":1}` and the body "Hello", each after its length in bytes.
 */
import { createServer, type Server } from 'node:http';
import type { Context } from '../context';
import { answerRequests, BadRequest, close, parseJson, Refused } from '../http';
import type { Identity } from '../identity';
import { openLayer, seal } from '../layers';
import { LOOPBACK, type Ports } from '../ports';
import { SERVER_ENDPOINT } from '../relay';
import { logRequest } from '../request_log';

export interface ServerRequest {
  method: string;
  /** The path with the query, as it was signed. */
  endpoint: string;
  path: string;
  query: URLSearchParams;
  /** The headers, by lower-case name. */
  headers: Record<string, string>;
  body: Buffer | null;
}

export interface ServerAnswer {
  code: number;
  /** A `Uint8Array` is sent as it is, and any other object as JSON. */
  body: object | string | Uint8Array;
}

export type Handler = (request: ServerRequest) => ServerAnswer | Promise<ServerAnswer>;

/** Starts a server, and registers its host name with the relays. */
export async function startOnionServer(
  context: Context,
  ports: Ports,
  host: string,
  identity: Identity,
  handle: Handler,
): Promise<{ stop: () => Promise<void> }> {
  const server: Server = createServer(
    answerRequests(async ({ method, url }, frame) => {
      if (method !== 'POST' || url !== SERVER_ENDPOINT) throw new BadRequest('only onion requests');
      const { plaintext, answerKey } = openLayer(frame, identity.x25519Secret);
      const request = readRequest(plaintext);
      const { code, body } = await answer(context, host, request, handle);
      return { status: 200, body: seal(writeAnswer(code, body), answerKey) };
    }),
  );
  context.hosts.set(host, `http://${LOOPBACK}:${await ports.listen(server, host)}`);
  return { stop: () => close(server) };
}

async function answer(
  { faults, requests }: Context,
  host: string,
  request: ServerRequest,
  handle: Handler,
): Promise<ServerAnswer> {
  const what = `${request.method} ${request.path}`;
  const entry = logRequest(requests, { at: host, what });
  await faults.delay(host, [what]);
  const fault = faults.take('status', host, [what]);
  const given = fault
    ? { code: fault.status, body: (fault.body ?? '') as string }
    : await handle(request);
  entry.status = given.code;
  if (faults.take('loseAnswer', host, [what])) throw new Refused();
  return given;
}

function readRequest(bytes: Buffer): ServerRequest {
  const [info, body = null] = readList(bytes);
  const { method, endpoint, headers } = parseJson(String(info)) as ServerRequest;
  const { pathname, searchParams } = new URL(endpoint, 'http://server');
  const lowerCase = Object.entries(headers ?? {}).map(([name, value]) => [
    name.toLowerCase(),
    value,
  ]);
  return {
    method,
    endpoint,
    path: pathname,
    query: searchParams,
    headers: Object.fromEntries(lowerCase),
    body,
  };
}

function readList(bytes: Buffer): Buffer[] {
  const items: Buffer[] = [];
  let offset = 1;
  while (bytes[0] === 0x6c && offset < bytes.length - 1) {
    const colon = bytes.indexOf(':', offset);
    const digits = bytes.toString('latin1', offset, colon);
    const end = colon + 1 + Number(digits);
    if (!/^\d+$/.test(digits) || end >= bytes.length) break;
    items.push(bytes.subarray(colon + 1, end));
    offset = end;
  }
  if (items.length === 0 || offset !== bytes.length - 1 || bytes[offset] !== 0x65) {
    throw new BadRequest('not a list of byte strings');
  }
  return items;
}

function writeAnswer(code: number, body: ServerAnswer['body']): Buffer {
  const [type, bytes] = encodeBody(body);
  const info = Buffer.from(JSON.stringify({ code, headers: { 'content-type': type } }));
  const parts = [info, bytes].flatMap(part => [`${part.length}:`, part]);
  return Buffer.concat(['l', ...parts, 'e'].map(part => Buffer.from(part as string)));
}

function encodeBody(body: ServerAnswer['body']): [string, Buffer] {
  if (typeof body === 'string') return ['text/plain; charset=utf-8', Buffer.from(body)];
  if (body instanceof Uint8Array) return ['application/octet-stream', Buffer.from(body)];
  return ['application/json', Buffer.from(JSON.stringify(body))];
}
