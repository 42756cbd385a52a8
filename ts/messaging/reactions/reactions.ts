import type { MessageModel } from '../messages/message';
import type { ReactionRecord } from '../sending/content/visible_messages';
import { stillToCome } from '../still_to_come';

export const Reactions = {
  /** Gives the message that it is for, which has to stand in this conversation. */
  async handleMessageReaction(_what: {
    reaction: ReactionRecord;
    sender: string;
    conversationId: string;
  }): Promise<MessageModel | undefined> {
    stillToCome('putting reactions on messages');
  },
};
