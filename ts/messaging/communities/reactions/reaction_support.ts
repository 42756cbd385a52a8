/*
 * Looks up a post by its server id, so that callers can stop before they change or send anything.
 */
import { log } from '../../../util/logger';
import type { MessageModel } from '../../messages/message';
import { StoredMessages } from '../../messages/stored_messages';

/** Returns the message if its community supports reactions, or else undefined. */
export async function findMessageToReactTo(
  conversationId: string,
  serverId: number,
): Promise<MessageModel | undefined> {
  const message = await StoredMessages.getMessageByServerId(conversationId, serverId, true);
  // A message that isn't found ends like one without reaction support.
  if (message?.getConversation()?.hasReactions()) return message;
  log.warn(`reacting to the message ${serverId} of ${conversationId} is not possible`);
  return undefined;
}
