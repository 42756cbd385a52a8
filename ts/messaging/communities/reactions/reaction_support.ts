import { Data } from '../../../data/data';
import { log } from '../../../util/logger';
import type { MessageModel } from '../../messages/message';

/** The message, when people can react to it; not every community knows reactions. */
export async function findMessageToReactTo(
  conversationId: string,
  serverId: number,
): Promise<MessageModel | undefined> {
  const message = await Data.getMessageByServerId(conversationId, serverId, true);
  if (message?.getConversation()?.hasReactions()) return message;
  log.warn(`nobody can react to the message ${serverId} of ${conversationId}`);
  return undefined;
}
