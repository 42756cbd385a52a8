import type { SubRequestResult } from '../../network/storage/batch_requests';
import {
  isStoreUserInitiatedSubRequest,
  StoreUserMessageSubRequest,
} from '../../network/storage/sub_requests/store';
import { log } from '../../util/logger';
import type { StoreMessageRequest } from './encrypt_message';
import { MessageSentHandler } from './save_result';
import { type Batch, storeBatch } from './store_on_node';
import type { StoredOnSwarm } from './stored_on_swarm';

/**
 * Sends prepared requests to a swarm and updates the status of the messages among them. Returns the results
 * in the order of the requests, or null if no node has accepted the first one. A `sequence` that stopped
 * early returns fewer results.
 */
export async function sendEncryptedDataToSnode(batch: Batch): Promise<SubRequestResult[] | null> {
  const messages = new Set(batch.sortedSubRequests.filter(isStoreUserInitiatedSubRequest));
  let results: SubRequestResult[] | null = null;
  let failure: unknown = new Error('the swarm did not store the message');
  try {
    results = await storeBatch(batch, async (request, stored) => {
      messages.delete(request);
      await markAsSent(request, stored);
    });
  } catch (error) {
    log.warn('sendEncryptedDataToSnode failed with ', (error as Error).message);
    failure = error;
  }
  for (const request of messages) await markAsFailed(request, failure);
  return results;
}

async function markAsSent(request: StoreMessageRequest, { hash, storedAt }: StoredOnSwarm) {
  const { destination: device, dbMessageIdentifier, createdAtNetworkTimestamp: sentAtMs } = request;
  if (!dbMessageIdentifier) return;
  await MessageSentHandler.handleSwarmMessageSentSuccess({
    device,
    dbMessageIdentifier,
    plainTextBuffer: request instanceof StoreUserMessageSubRequest ? request.plainTextBuffer : null,
    sentAtMs,
    storedAtServerMs: storedAt,
    storedHash: hash,
  });
}

async function markAsFailed(request: StoreMessageRequest, error: unknown): Promise<void> {
  const { destination: device, dbMessageIdentifier } = request;
  if (!dbMessageIdentifier) return;
  await MessageSentHandler.handleSwarmMessageSentFailure({ device, dbMessageIdentifier }, error);
}
