/**
 * Sends messages to swarms and communities. After sending to a swarm, saves the result with the stored
 * message.
 */
import type { SubRequestResult } from '../../network/storage/batch_requests';
import { NetworkTime } from '../../network/storage/network_time';
import type { SnodeAPISubRequest } from '../../network/storage/sub_requests/snode_api_sub_request';
import type { OpenGroupV2Room } from '../../shared/community_records';
import { DURATION } from '../../util/constants';
import { timeoutWithAbort } from '../../util/promise';
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import {
  type PostedMessage,
  sendMessageOnionV4BlindedRequest,
  sendTolvanMessageOnionV4,
} from '../communities/requests/post';
import type { RawMessage } from './content/raw_message';
import type { OpenGroupVisibleMessage } from './content/visible_messages';
import { MessageSentHandler } from './save_result';
import { sendEncryptedDataToSnode } from './send_batch';
import { storeOnSwarm } from './store_on_swarm';

export const MessageSender = {
  sendSingleMessage,
  sendEncryptedDataToSnode,
  sendToOpenGroupV2,
  sendToOpenGroupV2BlindedRequest,
};

type Room = Pick<OpenGroupV2Room, 'serverUrl' | 'roomId'>;

const SEQUENCE_TIMEOUT = 30 * DURATION.SECONDS;

/**
 * Sends several requests to a node of the swarm, which runs them in order and stops at the first failure.
 * Resolves to null if no node has accepted the first request.
 */
export function sendSequence(
  destination: string,
  sortedSubRequests: SnodeAPISubRequest[],
  { allow401s = false, timeoutMs = SEQUENCE_TIMEOUT } = {},
): Promise<SubRequestResult[] | null> {
  const controller = new AbortController();
  const sending = MessageSender.sendEncryptedDataToSnode({
    destination,
    sortedSubRequests,
    method: 'sequence',
    abortSignal: controller.signal,
    allow401s,
  });
  return timeoutWithAbort(sending, timeoutMs, controller);
}

/**
 * Sends a message to a swarm and saves the result. Throws if all attempts fail. Does not persist the message;
 * `MessageQueue` does.
 */
async function sendSingleMessage({
  message,
  abortSignal,
}: {
  message: RawMessage;
  abortSignal?: AbortSignal;
}): Promise<{ effectiveTimestamp: number }> {
  const { hash, storedAt, message: sent } = await storeOnSwarm(message, abortSignal);
  const { device, dbMessageIdentifier, networkTimestampCreated, plainTextBuffer } = sent;
  await MessageSentHandler.handleSwarmMessageSentSuccess({
    device,
    dbMessageIdentifier,
    plainTextBuffer,
    sentAtMs: networkTimestampCreated,
    storedAtServerMs: storedAt,
    storedHash: hash,
  });
  return { effectiveTimestamp: networkTimestampCreated };
}

async function sendToOpenGroupV2(
  message: OpenGroupVisibleMessage,
  room: Room,
  blinded: boolean,
  filesToLink: string[],
): Promise<PostedMessage> {
  // Posts in a community are not encrypted. This only adds padding, which hides their length.
  const { encryptedData } = await MultiEncryptWrapperActions.encryptForCommunity([
    { plaintext: message.plainTextBuffer() },
  ]);
  return sendTolvanMessageOnionV4(room, { ...makePost(encryptedData[0]), filesToLink }, blinded);
}

async function sendToOpenGroupV2BlindedRequest(
  encryptedContent: Uint8Array,
  room: Room,
  recipientBlindedId: string,
): Promise<PostedMessage> {
  return sendMessageOnionV4BlindedRequest(room, makePost(encryptedContent), recipientBlindedId);
}

function makePost(data: Uint8Array) {
  return {
    base64EncodedData: fromUInt8ArrayToBase64(data),
    sentTimestamp: NetworkTime.now(),
  };
}
