/** Sends requests to file servers through onion paths. */
import { toX25519Public } from '../../../zuvodizu/crypto/keys';
import { getSodiumRenderer } from '../../identity';
import { getFeatureFlag } from '../../util/feature_flags';
import { logDebugWithCat } from '../../util/log_with_category';
import { fromHexToArray, toHex } from '../../util/string';
import { type FileServerTarget, FS } from '../file_server/file_servers';
import type { FileFromFileServerDetails } from '../file_server/file_url';
import { FetchDestination } from '../insecure_node_fetch';
import { sendViaOnionV4ToNonSnodeWithRetries } from './send_to_server';
import type { OnionV4Result } from './server_answer';
import type { ServerFetchOptions } from './server_request';

interface FileServerRequest {
  target: FileServerTarget;
  endpoint: string;
  method: string;
  headers?: Record<string, string>;
  /**
   * Passed on unchanged together with `timeoutMs`, so the caller decides how long a request may
   * take.
   */
  abortSignal?: AbortSignal;
  timeoutMs: number;
}

export function sendBinaryViaOnionV4ToFileServer(
  request: FileServerRequest & { bodyBinary: Uint8Array },
): Promise<OnionV4Result | null> {
  return send(request, request.bodyBinary, 'sendBinaryViaOnionV4ToFileServer');
}

/**
 * Being `async`, this turns the error about a bad endpoint into a rejected promise instead of a
 * synchronous throw.
 */
export async function sendJsonViaOnionV4ToFileServer(
  request: FileServerRequest & { stringifiedBody: string | null },
): Promise<OnionV4Result | null> {
  if (!request.endpoint.startsWith('/')) throw new Error('endpoint needs a leading /');
  return send(request, request.stringifiedBody, 'sendJsonViaOnionV4ToFileServer');
}

/** Downloads a file from the server that is named in the file's URL. */
export async function getBinaryViaOnionV4FromFileServer({
  fileToGet: { fullUrl: url, serverEd25519Pk },
  abortSignal,
  throwError,
  timeoutMs,
}: {
  fileToGet: FileFromFileServerDetails;
  abortSignal?: AbortSignal;
  /**
   * Handed to the sending function as it is. The two functions above have no such choice, since
   * `send` passes false.
   */
  throwError: boolean;
  timeoutMs: number;
}): Promise<OnionV4Result | null> {
  await getSodiumRenderer();
  const caller = 'getBinaryViaOnionV4FromFileServer';
  const shouldLog = getFeatureFlag('debugServerRequests');
  // Logs only origin and path, leaving out the query and the fragment of the URL.
  logDebugWithCat(caller, 'GET', shouldLog, url.origin + url.pathname);
  // File URLs come with an Ed25519 key, but the request is encrypted for an X25519 key, so the key
  // is converted first.
  const result = await sendViaOnionV4ToNonSnodeWithRetries(
    toHex(toX25519Public(fromHexToArray(serverEd25519Pk))),
    url,
    { method: 'GET', useV4: true },
    throwError,
    abortSignal,
    timeoutMs,
    FetchDestination.VESSA_SERVER,
    caller,
  );
  logDebugWithCat(caller, 'status', shouldLog, result?.status_code);
  return result;
}

/**
 * Common part of the two functions that take a body. It uses the configured server of `target`,
 * whose `xPk` needs no conversion, unlike the key of a download. Callers must be prepared for a
 * null result.
 */
async function send(
  { target, endpoint, method, headers, abortSignal, timeoutMs }: FileServerRequest,
  body: ServerFetchOptions['body'],
  caller: string,
): Promise<OnionV4Result | null> {
  await getSodiumRenderer();
  const server = FS.FILE_SERVERS[target];
  return sendViaOnionV4ToNonSnodeWithRetries(
    server.xPk,
    new URL(server.url + endpoint),
    { method, headers, body, useV4: true },
    false,
    abortSignal,
    timeoutMs,
    FetchDestination.VESSA_SERVER,
    caller,
  );
}
