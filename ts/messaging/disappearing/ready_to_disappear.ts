import type { ConversationModel } from '../conversations/conversation';
import type { MessageModel } from '../messages/message';
import { stillToCome } from '../still_to_come';
import type { ExpireUpdate } from './rules';

/** In memory: the caller commits. `flags` are those of the data message. */
export function getMessageReadyToDisappear(
  _convo: ConversationModel,
  message: MessageModel,
  flags: number,
  expireUpdate: ExpireUpdate | null,
): MessageModel {
  if (flags || expireUpdate?.expirationTimer) stillToCome('messages that disappear');
  return message;
}
