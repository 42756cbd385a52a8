import type { CallMethod, SubRequestResult } from '../../network/storage/batch_requests';
import type { SnodeAPISubRequest } from '../../network/storage/sub_requests/snode_api_sub_request';
import { stillToCome } from '../still_to_come';
import type { RawMessage } from './content/raw_message';

export const MessageSender = {
  /** Tries a few times and throws when none succeeds. Keeps nothing for later: that is the queue's. */
  async sendSingleMessage(_what: {
    message: RawMessage;
    isSyncMessage: boolean;
  }): Promise<{ effectiveTimestamp: number }> {
    stillToCome('storing a message on the nodes of its receiver');
  },
  /** The results in the order of the requests, or null when nobody has answered. */
  async sendEncryptedDataToSnode(_call: {
    /** whose swarm it goes to: an account or a group */
    destination: string;
    sortedSubRequests: SnodeAPISubRequest[];
    method: CallMethod;
    abortSignal?: AbortSignal;
    allow401s: boolean;
  }): Promise<SubRequestResult[] | null> {
    stillToCome('sending to swarms');
  },
};
