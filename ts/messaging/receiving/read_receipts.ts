import { stillToCome } from '../still_to_come';

export const ReadReceipts = {
  /** `timestamp` is when the message was sent that the other side has read. */
  async onReadReceipt(_receipt: { source: string; timestamp: number; readAt: number }) {
    stillToCome('showing that others have read a message');
  },
};
