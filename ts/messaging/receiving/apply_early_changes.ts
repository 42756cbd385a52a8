import type { MessageModel } from '../messages/message';
import { Reactions } from '../reactions/reactions';
import { getEarlyChanges } from './early_changes';
import { ReadReceipts } from './read_receipts';

/**
 * Applies reactions and read receipts that have arrived before their message. Call it once the message is
 * stored.
 */
export async function applyEarlyChanges(message: MessageModel): Promise<void> {
  for (const { sender, reactionChange } of getEarlyChanges(message)) {
    if (reactionChange) await Reactions.handleMessageReaction(reactionChange);
    else
      await ReadReceipts.onReadReceipt({
        source: sender,
        timestamps: [message.getSentAt() ?? 0],
      });
  }
}
