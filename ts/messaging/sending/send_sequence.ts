import type { SubRequestResult } from '../../network/storage/batch_requests';
import type { SnodeAPISubRequest } from '../../network/storage/sub_requests/snode_api_sub_request';
import { DURATION } from '../../util/constants';
import { timeoutWithAbort } from '../../util/promise';
import { MessageSender } from './message_sender';

const USUAL_TIMEOUT = 30 * DURATION.SECONDS;

/**
 * Sends several requests to a node of the swarm, which runs them in order and stops at the first that fails.
 * Resolves to null if no node has accepted the first request, and rejects after `timeoutMs`.
 */
export function sendSequence(
  destination: string,
  sortedSubRequests: SnodeAPISubRequest[],
  { allow401s = false, timeoutMs = USUAL_TIMEOUT } = {},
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
