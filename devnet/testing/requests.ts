/** Sends requests to nodes and servers, directly or through onion paths. Uses no code of the messenger. */
import { Agent as HttpsAgent, request as httpsRequest } from 'node:https';
import { buffer } from 'node:stream/consumers';
import type { NetworkNode } from '../context';
import { frame, open, sealFor } from './sealing';

const agent = new HttpsAgent({ rejectUnauthorized: false });

// biome-ignore lint/suspicious/noExplicitAny: answers have every shape
type Json = any;
type SubRequest = { method: string; params: object };

export interface Destination {
  x25519: string;
  plaintext: Buffer;
  /** Tells the last relay where to send the request. */
  relay: Record<string, unknown>;
}

export function post(node: NetworkNode, path: string, body: string | Buffer) {
  return new Promise<{ status: number; reason: string; body: Buffer }>((resolve, reject) => {
    const { ip: host, port } = node.snode;
    const request = httpsRequest({ host, port, path, method: 'POST', agent }, async response => {
      const { statusCode: status = 0, statusMessage: reason = '' } = response;
      resolve({ status, reason, body: await buffer(response) });
    });
    request.on('error', reject);
    request.end(body);
  });
}

/** Calls a node directly, without onion layers. Returns the parsed answer. */
export async function call(node: NetworkNode, method: string, params: object): Promise<Json> {
  const { status, body } = await post(node, '/storage_rpc/v1', JSON.stringify({ method, params }));
  return { status, body: status === 400 ? String(body) : JSON.parse(String(body)) };
}

export async function batch(node: NetworkNode, ...requests: SubRequest[]): Promise<Json[]> {
  return (await call(node, 'batch', { requests })).body.results;
}

export function toNode({ snode }: NetworkNode, body: object): Destination {
  const record = { body: null, headers: { 'Content-Type': 'application/json' } };
  return {
    x25519: snode.pubkey_x25519,
    plaintext: frame(Buffer.from(JSON.stringify(body)), record),
    relay: { destination: snode.pubkey_ed25519 },
  };
}

export function toServer(
  host: string,
  x25519: string,
  request: { method: string; endpoint: string; headers?: object; body?: Buffer },
): Destination {
  const { body, method, endpoint, headers = {} } = request;
  const parts = [
    Buffer.from(JSON.stringify({ endpoint, headers, method })),
    ...(body ? [body] : []),
  ];
  const list = parts.flatMap(part => [Buffer.from(`${part.length}:`), part]);
  return {
    x25519,
    plaintext: Buffer.concat([Buffer.from('l'), ...list, Buffer.from('e')]),
    relay: { host, target: '/tavrel/v4/lsrpc', method: 'POST', protocol: 'http', port: 80 },
  };
}

/**
 * Sends a request through the relays in `path`. Returns the answer of the first relay (the guard), and a
 * function `open` that decrypts the destination's answer in it.
 */
export async function sendThrough(path: NetworkNode[], destination: Destination) {
  const innermost = sealFor(destination.x25519, destination.plaintext);
  let { payload, ephemeral_key } = innermost;
  let record = destination.relay;
  for (const { snode } of path.toReversed()) {
    const layer = frame(payload, { ...record, ephemeral_key });
    ({ payload, ephemeral_key } = sealFor(snode.pubkey_x25519, layer));
    record = { destination: snode.pubkey_ed25519 };
  }
  const answer = await post(path[0], '/onion_req/v2', frame(payload, { ephemeral_key }));
  return { ...answer, open: (sealed: Buffer) => open(innermost.key, sealed) };
}

/** Sends a request to a node through the path and returns the decrypted answer. */
export async function callThrough(
  path: NetworkNode[],
  node: NetworkNode,
  body: object,
): Promise<Json> {
  const answer = await sendThrough(path, toNode(node, body));
  return JSON.parse(String(answer.open(Buffer.from(String(answer.body), 'base64'))));
}

/**
 * Sends a request to a server through the path. Returns the status and headers of the answer as `info`, and
 * its body.
 */
export async function askServer(
  path: NetworkNode[],
  server: Destination,
): Promise<{ info: Json; body: Buffer }> {
  const answer = await sendThrough(path, server);
  const plaintext = answer.open(answer.body);
  const colon = plaintext.indexOf(':');
  const end = colon + 1 + Number(plaintext.toString('utf8', 1, colon));
  return {
    info: JSON.parse(plaintext.toString('utf8', colon + 1, end)),
    body: plaintext.subarray(plaintext.indexOf(':', end) + 1, -1),
  };
}
