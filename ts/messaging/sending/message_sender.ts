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
};
