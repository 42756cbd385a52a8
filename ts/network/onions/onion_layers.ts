/**
 * Encrypts a request in layers: one for each node of the path and one for the destination. Each node learns
 * only the next address.
 */
import { concat } from '../../../zuvodizu/crypto/bytes';
import { log } from '../../util/logger';
import { ed25519Str, toHex } from '../../util/string';
import { callUtilsWorker } from '../../webworker/call_utils_worker';
import type { SealedLayer } from '../../webworker/workers/browser/util/onion_layer';
import type { Snode } from '../nodes/snode';

export type OnionLayerContext = SealedLayer;

/** Tells the last node of the path how to reach a server. */
export interface FinalRelayOptions {
  /** The host name only. The port is in `port`. */
  host: string;
  /** Set only for servers without TLS. */
  protocol?: 'http';
  port?: number;
}

const SERVER_TARGET = '/tavrel/v4/lsrpc';

/** Returns the body to post to the guard, the first node of `nodePath`. */
export async function buildOnionGuardNodePayload(
  nodePath: Snode[],
  destination: OnionLayerContext,
  targetEd25519: string | undefined,
  finalRelayOptions: FinalRelayOptions | undefined,
): Promise<Uint8Array<ArrayBuffer>> {
  let outermost = destination;
  let next = describeDestination(targetEd25519, finalRelayOptions);
  for (const node of nodePath.toReversed()) {
    if (!node.pubkey_ed25519) log.error('A node of an onion path has no Ed25519 key');
    outermost = await encryptForRelayV2(node.pubkey_x25519, next, outermost);
    next = { destination: node.pubkey_ed25519 };
  }
  return encodeCiphertextPlusJson(outermost.ciphertext, nameEphemeralKey(outermost));
}

/** Adds a layer for one node of the path. `next` tells that node where to send the inner layer. */
export function encryptForRelayV2(
  relayX25519: string,
  next: object,
  inner: OnionLayerContext,
): Promise<OnionLayerContext> {
  const record = { ...next, ...nameEphemeralKey(inner) };
  return seal(relayX25519, encodeCiphertextPlusJson(inner.ciphertext, record));
}

export async function seal(
  x25519: string,
  plaintext: Uint8Array<ArrayBuffer>,
): Promise<OnionLayerContext> {
  const layer = await callUtilsWorker('encryptForPubkey', x25519, plaintext);
  if (!layer) throw new Error(`Could not seal an onion layer for ${ed25519Str(x25519)}`);
  return layer;
}

/**
 * Encodes a payload and a record: 32 bits with the payload's length (little-endian), the payload, then JSON.
 */
export function encodeCiphertextPlusJson(
  payload: Uint8Array,
  record: object,
): Uint8Array<ArrayBuffer> {
  const length = new Uint8Array(4);
  new DataView(length.buffer).setUint32(0, payload.length, true);
  const json = new TextEncoder().encode(JSON.stringify(record));
  return concat(length, payload, json) as Uint8Array<ArrayBuffer>;
}

function describeDestination(
  targetEd25519: string | undefined,
  finalRelayOptions: FinalRelayOptions | undefined,
): object {
  if (!finalRelayOptions) return { destination: targetEd25519 };
  const { host, protocol, port } = finalRelayOptions;
  const plainHttp = protocol === 'http' ? { protocol, port } : {};
  return { host, target: SERVER_TARGET, method: 'POST', ...plainHttp };
}

function nameEphemeralKey({ ephemeralKey }: OnionLayerContext) {
  return { ephemeral_key: toHex(ephemeralKey) };
}
