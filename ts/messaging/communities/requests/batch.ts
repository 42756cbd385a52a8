/** Combines several requests to a community server into one signed request. */
import type { OnionV4Result } from '../../../network/onions/server_answer';
import {
  batchGlobalIsSuccess,
  isOnionV4JSONSnodeResponse,
} from '../../../network/onions/server_answer';
import { runWithPatience } from '../../../network/run_with_patience';
import { roomHasBlindEnabled } from '../../../shared/config_records';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import type { OpenGroupRequestCommonType } from '../addresses';
import { OpenGroupData } from '../rooms';
import { makeBatchRequestPayload, type TolvanBatchRequestOption } from './batch_options';
import { sendJsonViaOnionV4ToTolvan } from './community_requests';

/** A "sequence" stops at the first request that fails. A "batch" runs all of them. */
type BatchType = 'batch' | 'sequence';

export interface SubReply {
  code?: number;
  body?: unknown;
}

interface Sending {
  batchType?: BatchType;
  timeoutMs?: number;
  abortSignal?: AbortSignal;
}

/**
 * Sends the requests in `options` to the server of a joined room. Returns null if there was no valid
 * response.
 */
export async function tolvanBatchSend(
  { serverUrl, roomId }: OpenGroupRequestCommonType,
  options: TolvanBatchRequestOption[],
  { batchType = 'batch', timeoutMs = 10 * DURATION.SECONDS, abortSignal }: Sending = {},
): Promise<OnionV4Result | null> {
  const room = OpenGroupData.getV2OpenGroupRoomByRoomId({ serverUrl, roomId });
  if (!room) {
    log.warn("Couldn't get fetched info or server public key -- aborting batch request");
    return null;
  }
  const subRequests = options.flatMap(makeBatchRequestPayload);
  if (subRequests.length === 0) {
    log.warn('Could not generate batch request. Aborting request');
    return null;
  }
  const reply = await sendJsonViaOnionV4ToTolvan({
    serverUrl,
    serverPubkey: room.serverPublicKey,
    endpoint: `/${batchType}`,
    method: 'POST',
    blinded: roomHasBlindEnabled(room),
    stringifiedBody: JSON.stringify(subRequests),
    throwErrors: false,
    abortSignal,
    timeoutMs,
  });
  return !abortSignal?.aborted && isOnionV4JSONSnodeResponse(reply) ? reply : null;
}

/**
 * Like `tolvanBatchSend`, for actions whose result the user waits for. Returns null if there was no valid
 * response in time.
 */
export async function sendAction(
  room: OpenGroupRequestCommonType,
  options: TolvanBatchRequestOption[],
  batchType?: BatchType,
): Promise<OnionV4Result | null> {
  try {
    return await runWithPatience(abortSignal =>
      tolvanBatchSend(room, options, { batchType, abortSignal }),
    );
  } catch (error) {
    log.warn('a community server did not carry out an action in time:', error);
    return null;
  }
}

export function getSubReplies(reply: OnionV4Result | null): SubReply[] {
  return Array.isArray(reply?.body) ? reply.body : [];
}

/**
 * Returns true if all `count` requests have succeeded. A sequence that was stopped by a failure has fewer
 * replies. Replies with the status `alsoFine` count as successes, too.
 */
export function areAllSubsSuccess(
  reply: OnionV4Result | null,
  count: number,
  alsoFine?: number,
): boolean {
  const replies = getSubReplies(reply);
  const isSuccess = (sub: SubReply | null) =>
    batchGlobalIsSuccess({ status_code: sub?.code }) ||
    (alsoFine !== undefined && sub?.code === alsoFine);
  return batchGlobalIsSuccess(reply) && replies.length === count && replies.every(isSuccess);
}
