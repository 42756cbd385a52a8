/** Encrypts one request and posts it to the guard of a path. */
import { snodeHttpsAgent } from '../../shared/tls_profile_names';
import {
  type FetchDestination,
  insecureNodeFetch,
  nodeRequestHeaders,
} from '../insecure_node_fetch';
import type { Snode } from '../nodes/snode';
import type { HttpAnswer } from '../page_http';
import {
  buildOnionGuardNodePayload,
  encodeCiphertextPlusJson,
  type FinalRelayOptions,
  seal,
} from './onion_layers';
import { encodeV4Request, type V4Request } from './onionv4';

/** A request to a service node. */
export interface SnodeRequest {
  destination_ed25519_hex: string;
  body: string;
  headers?: Record<string, string>;
}

type FinalDestOptions = SnodeRequest | V4Request;

export interface OnionRequest {
  nodePath: Snode[];
  destSnodeX25519: string;
  finalDestOptions: FinalDestOptions;
  /** Set if the destination is a server. */
  finalRelayOptions?: FinalRelayOptions;
  abortSignal?: AbortSignal;
  timeoutMs: number;
  destination: FetchDestination;
  /** Identifies the request in log lines. */
  caller: string;
}

export interface GuardAnswer {
  response: HttpAnswer;
  /** Decrypts the destination's answer. */
  decodingSymmetricKey: Uint8Array<ArrayBuffer>;
}

export function isFinalDestinationSnode(options: FinalDestOptions): options is SnodeRequest {
  return 'destination_ed25519_hex' in options;
}

export function isFinalDestinationNonSnode(options: FinalDestOptions): options is V4Request {
  return 'method' in options;
}

export async function sendOnionRequestNoRetries(request: OnionRequest): Promise<GuardAnswer> {
  const { nodePath, finalDestOptions, finalRelayOptions, abortSignal, timeoutMs } = request;
  const innermost = isFinalDestinationSnode(finalDestOptions)
    ? encodeSnodeRequest(finalDestOptions)
    : encodeV4Request(finalDestOptions);
  const destinationLayer = await seal(request.destSnodeX25519, innermost);
  const targetEd25519 = isFinalDestinationSnode(finalDestOptions)
    ? finalDestOptions.destination_ed25519_hex
    : undefined;
  const [guard] = nodePath;
  const response = await insecureNodeFetch({
    url: `https://${guard.ip}:${guard.port}/onion_req/v2`,
    fetchOptions: {
      method: 'POST',
      body: await buildOnionGuardNodePayload(
        nodePath,
        destinationLayer,
        targetEd25519,
        finalRelayOptions,
      ),
      headers: nodeRequestHeaders,
      tlsProfile: snodeHttpsAgent,
      timeoutMs,
      signal: abortSignal,
    },
    destination: request.destination,
    caller: `${request.caller} -> sendOnionRequestNoRetries`,
  });
  return { response, decodingSymmetricKey: destinationLayer.symmetricKey };
}

function encodeSnodeRequest({ body, headers = {} }: SnodeRequest): Uint8Array<ArrayBuffer> {
  if (!body) throw new Error('bodyEncoded is empty after encoding');
  return encodeCiphertextPlusJson(new TextEncoder().encode(body), { body: null, headers });
}
