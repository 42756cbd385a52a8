import type { SubRequestResult } from '../../network/storage/batch_requests';
import type { SnodeAPISubRequest } from '../../network/storage/sub_requests/snode_api_sub_request';
import { DURATION } from '../../util/constants';
import { timeoutWithAbort } from '../../util/promise';
import { MessageSender } from './message_sender';

const USUAL_TIMEOUT = 30 * DURATION.SECONDS;

/** One after the other, until the first that fails. Gives null when nobody has answered, and throws when time is up. */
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
