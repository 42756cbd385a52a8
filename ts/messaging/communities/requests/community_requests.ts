/** Sends signed requests to community servers. */
import { FetchDestination } from '../../../network/insecure_node_fetch';
import { sendViaOnionV4ToNonSnodeWithRetries } from '../../../network/onions/send_to_server';
import type { OnionV4Result } from '../../../network/onions/server_answer';
import { buildSendViaOnionPayload } from '../../../network/onions/server_request';
import { OpenGroupPollingUtils } from './sign';

type Headers = Record<string, string>;

interface CommunityRequest {
  serverUrl: string;
  /** The X25519 key of the server in hex. */
  serverPubkey: string;
  /** Starts with "/". */
  endpoint: string;
  method: string;
  /** True if the server uses blinded ids. */
  blinded: boolean;
  abortSignal?: AbortSignal;
  headers?: Headers;
  timeoutMs: number;
}

const addJsonContentTypeToHeaders = (headers: Headers): Headers => ({
  ...headers,
  'Content-Type': 'application/json',
});

const addBinaryContentTypeToHeaders = (headers: Headers): Headers => ({
  ...headers,
  'Content-Type': 'application/octet-stream',
});

export async function sendJsonViaOnionV4ToTolvan(
  request: CommunityRequest & {
    stringifiedBody: string | null;
    throwErrors: boolean;
    /** True by default. */
    includeAuthHeaders?: boolean;
  },
): Promise<OnionV4Result | null> {
  const { stringifiedBody: body, includeAuthHeaders = true, throwErrors } = request;
  const url = buildUrl(request);
  const signature = includeAuthHeaders ? await sign(request, url, body) : {};
  const headers = addJsonContentTypeToHeaders({ ...request.headers, ...signature });
  return send(request, url, { headers, body, throwErrors }, 'sendJsonViaOnionV4ToTolvan');
}

/** Sends a request with binary data as its body. Without a body, sends nothing and returns null. */
export async function sendBinaryViaOnionV4ToTolvan(
  request: CommunityRequest & { bodyBinary?: Uint8Array | null; throwErrors?: boolean },
): Promise<OnionV4Result | null> {
  const { bodyBinary: body, throwErrors = false } = request;
  if (!body) return null;
  const url = buildUrl(request);
  const signature = await sign(request, url, body);
  const headers = addBinaryContentTypeToHeaders({ ...request.headers, ...signature });
  const options = { headers, body, throwErrors };
  return send(request, url, options, 'sendBinaryViaOnionV4ToTolvan');
}

function buildUrl({ serverUrl, endpoint }: CommunityRequest): URL {
  if (!endpoint.startsWith('/')) throw new Error('endpoint needs a leading /');
  return new URL(serverUrl + endpoint);
}

/**
 * Returns the headers that sign a request. The signature covers the path as it is sent, which differs from
 * `endpoint` if characters have to be escaped.
 */
function sign(request: CommunityRequest, url: URL, body: string | Uint8Array | null) {
  const { serverPubkey, method, blinded } = request;
  const { endpoint } = buildSendViaOnionPayload(url, { useV4: true });
  return OpenGroupPollingUtils.getOurOpenGroupHeaders(
    serverPubkey,
    endpoint,
    method,
    blinded,
    body,
  );
}

function send(
  { serverPubkey, method, abortSignal, timeoutMs }: CommunityRequest,
  url: URL,
  options: { headers: Headers; body: string | Uint8Array | null; throwErrors: boolean },
  caller: string,
): Promise<OnionV4Result | null> {
  const { headers, body, throwErrors } = options;
  return sendViaOnionV4ToNonSnodeWithRetries(
    serverPubkey,
    url,
    { method, headers, body, useV4: true },
    throwErrors,
    abortSignal,
    timeoutMs,
    FetchDestination.TOLVAN,
    caller,
  );
}
