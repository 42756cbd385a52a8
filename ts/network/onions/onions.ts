/**
 * Makes one attempt of an onion request. If it fails, updates the pool, the swarms and the paths, then
 * throws. Retrying is up to the caller.
 */

import { SnodeResponseError } from '../../util/errors';
import { getFeatureFlag } from '../../util/feature_flags';
import { logDebugWithCat } from '../../util/log_with_category';
import { log } from '../../util/logger';
import { FetchDestination, isComputerOffline, NodeFetchErrorCode } from '../insecure_node_fetch';
import { ERROR_CODE_NO_CONNECT } from '../network_errors';
import { SERVER_HOSTS } from '../network_settings';
import type { Snode } from '../nodes/snode';
import { incrementBadSnodeCountOrDrop } from './bad_nodes';
import { OnionPaths } from './onion_path';
import type { V4Request } from './onionv4';
import {
  decodeOnionResult,
  processOnionResponse,
  processOnionResponseV4,
  type ServerReply,
  type SnodeReply,
} from './read_answer';
import {
  type GuardAnswer,
  isFinalDestinationNonSnode,
  isFinalDestinationSnode,
  type OnionRequest,
  type SnodeRequest,
  sendOnionRequestNoRetries,
} from './send_request';

export { isClockRefusal, processOnionRequestErrorAtDestination } from './answer_checks';

interface Attempt extends OnionRequest {
  /** The account or group whose swarm the target belongs to, if any. */
  associatedWith?: string | null;
  /** If true, an error while sending is thrown unchanged. If false, it counts as a failure of the path. */
  throwErrors: boolean;
  allow401s?: boolean;
}

type SnodeAttempt = Attempt & { finalDestOptions: SnodeRequest };
type ServerAttempt = Attempt & { finalDestOptions: V4Request };

export interface SnodeCall {
  targetNode: Snode;
  associatedWith: string | null;
  body: string;
  headers: Record<string, string>;
  /** If true, an answer of the target with the status 401 is returned instead of thrown. */
  allow401s?: boolean;
  abortSignal?: AbortSignal;
  timeoutMs: number;
  /** Requests with different numbers take different paths if there are several. */
  pathNumber?: number;
}

export const Onions = {
  vornOnionFetchNoRetries,
  sendOnionRequestSnodeDestNoRetries,
  sendOnionRequestHandlingSnodeEjectNoRetries,
  incrementBadSnodeCountOrDrop,
  decodeOnionResult,
  processOnionResponse,
  processOnionResponseV4,
  isFinalDestinationSnode,
  isFinalDestinationNonSnode,
};

/** Sends a request to a service node, through a path that does not contain it. */
async function vornOnionFetchNoRetries(call: SnodeCall): Promise<SnodeReply> {
  try {
    const { body: plaintext, pathNumber, ...options } = call;
    const onionPath = await OnionPaths.getOnionPath({ toExclude: call.targetNode, pathNumber });
    return await sendOnionRequestSnodeDestNoRetries({ ...options, plaintext, onionPath });
  } catch (error) {
    log.warn('onionFetchRetryable failed', (error as Error).message);
    throw isUnreachable(error) ? new SnodeResponseError(ERROR_CODE_NO_CONNECT) : error;
  }
}

function sendOnionRequestSnodeDestNoRetries({
  targetNode,
  onionPath,
  plaintext: body,
  headers,
  ...options
}: Omit<SnodeCall, 'body'> & { onionPath: Snode[]; plaintext: string }): Promise<SnodeReply> {
  return sendOnionRequestHandlingSnodeEjectNoRetries({
    ...options,
    nodePath: onionPath,
    destSnodeX25519: targetNode.pubkey_x25519,
    finalDestOptions: { destination_ed25519_hex: targetNode.pubkey_ed25519, body, headers },
    throwErrors: false,
    destination: FetchDestination.SERVICE_NODE,
    caller: 'sendOnionRequestSnodeDestNoRetries',
  });
}

function sendOnionRequestHandlingSnodeEjectNoRetries(attempt: SnodeAttempt): Promise<SnodeReply>;
function sendOnionRequestHandlingSnodeEjectNoRetries(attempt: ServerAttempt): Promise<ServerReply>;
async function sendOnionRequestHandlingSnodeEjectNoRetries(attempt: Attempt) {
  const { finalDestOptions, finalRelayOptions } = attempt;
  const sent = await send(attempt);
  const answer = {
    ...attempt,
    response: sent?.response,
    symmetricKey: sent?.decodingSymmetricKey,
  };
  if (isFinalDestinationSnode(finalDestOptions)) {
    const destinationSnodeEd25519 = finalDestOptions.destination_ed25519_hex;
    return processOnionResponse({ ...answer, destinationSnodeEd25519 });
  }
  const isKnownServer = Object.values(SERVER_HOSTS).includes(finalRelayOptions?.host ?? '');
  return processOnionResponseV4({ ...answer, isKnownServer });
}

/**
 * Sends a request. Returns undefined if there is no answer, which then counts as a failure of the path.
 * Throws if there is no network, so that working nodes are not blamed for the outage.
 */
async function send(attempt: Attempt): Promise<GuardAnswer | undefined> {
  const { finalRelayOptions, abortSignal, throwErrors } = attempt;
  try {
    const sent = await sendOnionRequestNoRetries(attempt);
    logDebugWithCat('sendOnionRequest', 'answered', getFeatureFlag('debugOnionRequests'), {
      destination: FetchDestination[attempt.destination],
      finalRelayOptions,
      status: sent.response.status,
    });
    return sent;
  } catch (error) {
    log.warn('sendOnionRequestNoRetries failed:', (error as Error).message);
    const mustTell = isUnreachable(error) || isComputerOffline() || throwErrors;
    if (mustTell && !abortSignal?.aborted) throw error;
    return undefined;
  }
}

function isUnreachable(error: unknown): boolean {
  const { code, message } = error as { code?: unknown; message?: unknown };
  const { ENETUNREACH } = NodeFetchErrorCode;
  return code === ENETUNREACH || message === ENETUNREACH;
}
