/** Sends requests to servers through an onion path, and retries if the path or the server fails. */

import { OnionPathEmptyError } from '../../util/errors';
import { getFeatureFlag } from '../../util/feature_flags';
import { logDebugWithCat } from '../../util/log_with_category';
import { log } from '../../util/logger';
import { AbortError } from '../../util/retry';
import type { FetchDestination } from '../insecure_node_fetch';
import { MissingOnServerError, STATUS_NO_STATUS, StatusError } from '../network_errors';
import { SERVER_HOSTS } from '../network_settings';
import { networkTimings } from '../network_timings';
import { forceRefreshRandomSnodePool } from '../nodes/refresh_pool';
import type { Snode } from '../nodes/snode';
import { retryWhileOnline } from '../retry_while_online';
import { OnionPaths } from './onion_path';
import { Onions } from './onions';
import { OnionV4, type V4Request } from './onionv4';
import type { ServerReply } from './read_answer';
import { invalidAuthRequiresBlinding, type OnionV4Result } from './server_answer';
import {
  buildSendViaOnionPayload,
  describeServer,
  type ServerFetchOptions,
} from './server_request';

const RETRIES = 2;
const NAME = 'sendViaOnionV4ToNonSnodeWithRetries';

export function getMinTimeoutForTolvan(): number {
  return networkTimings.serverRetryPause;
}

/**
 * Sends a request to a server. Resolves to null after a failure, unless `throwErrors` is set. The key is in
 * hex, `timeoutMs` applies to each attempt, and log lines name the `caller`.
 */
export async function sendViaOnionV4ToNonSnodeWithRetries(
  destinationX25519Key: string,
  url: URL,
  fetchOptions: ServerFetchOptions,
  throwErrors: boolean,
  abortSignal: AbortSignal | undefined,
  timeoutMs: number,
  destination: FetchDestination,
  caller: string,
): Promise<OnionV4Result | null> {
  const payload = buildSendViaOnionPayload(url, fetchOptions);
  const sendOnce = async () => {
    const nodePath = await getOnionPathForSending();
    if (!nodePath) throw new OnionPathEmptyError();
    const answer = await Onions.sendOnionRequestHandlingSnodeEjectNoRetries({
      nodePath,
      destSnodeX25519: destinationX25519Key,
      finalDestOptions: payload,
      finalRelayOptions: describeServer(url),
      throwErrors,
      abortSignal,
      timeoutMs,
      destination,
      caller,
    });
    if (abortSignal?.aborted) throw new AbortError('Request Aborted');
    return readResult(answer, payload, url);
  };
  try {
    const result = await retryWhileOnline(sendOnce, {
      name: NAME,
      retries: RETRIES,
      minTimeout: getMinTimeoutForTolvan(),
    });
    if (!abortSignal?.aborted) return result;
    log.info(`${NAME}: aborted after the answer had arrived`);
  } catch (error) {
    log.warn(`${NAME} failed for ${url.protocol}//${url.hostname}: ${(error as Error).message}`);
    if (error instanceof OnionPathEmptyError) void forceRefreshRandomSnodePool();
    if (throwErrors) throw error;
  }
  return null;
}

/** Returns an onion path, or undefined if there is none and none can be built. */
export async function getOnionPathForSending(): Promise<Snode[] | undefined> {
  try {
    return await OnionPaths.getOnionPath();
  } catch (error) {
    const { code, message } = error as { code?: unknown; message: string };
    log.error('sendViaOnion - getOnionPath Error', code, message);
    return undefined;
  }
}

function readResult(answer: ServerReply, { method, endpoint }: V4Request, url: URL): OnionV4Result {
  const decoded = OnionV4.decodeV4Response(answer);
  const result = {
    status_code: decoded?.metadata.code || STATUS_NO_STATUS,
    body: decoded?.body ?? null,
    bodyBinary: decoded?.bodyBinary ?? null,
  };
  logDebugWithCat(NAME, `${method} ${endpoint}`, getFeatureFlag('debugNonSnodeRequests'), {
    status: result.status_code,
  });
  throwUnlessFinal(result, url);
  return result;
}

/** Throws if the request has failed, except for failures that the caller handles itself. */
function throwUnlessFinal({ status_code: status, body }: OnionV4Result, url: URL): void {
  const isOk = status >= 200 && status <= 299;
  const text = (body as { plainText?: string } | null)?.plainText;
  if (isOk || (status === 400 && text === invalidAuthRequiresBlinding)) return;
  if (status === 404) {
    log.warn(`${NAME}: the server has no such resource`);
    // Leave out the fragment, which may contain keys.
    const place = url.origin + url.pathname + url.search;
    throw new AbortError(
      new MissingOnServerError(`${NAME}: 404 with url:${place}. Stopping retries`),
    );
  }
  if (url.hostname === SERVER_HOSTS.NETWORK_SERVER) return;
  throw new StatusError(`${NAME} failed with status code: ${status}. Retrying...`, status);
}
