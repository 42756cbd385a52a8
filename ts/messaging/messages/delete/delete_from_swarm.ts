import { UserUtils } from '../../../identity/user';
import { SwarmDeletion } from '../../../network/storage/delete_from_swarm';
import { type GroupPubkeyType, PubKey, type PubkeyType } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import type { ConversationModel } from '../../conversations/conversation';
import type { MessageModel } from '../message';

/**
 * Deletes messages of a group from the group's swarm, and other messages from our own swarm, since we can't
 * delete from those of other people. Ignores messages without a hash. Returns false if the deletion fails.
 */
export async function deleteMessagesFromSwarmOnly(
  conversation: ConversationModel,
  messages: MessageModel[],
  signal?: AbortSignal,
): Promise<boolean> {
  const swarm = chooseSwarm(conversation);
  const hashes = new Set(messages.flatMap(message => message.getMessageHash() ?? []));
  if (hashes.size === 0) return true;
  try {
    return PubKey.is03Pubkey(swarm)
      ? await SwarmDeletion.networkDeleteMessagesForGroup(hashes, swarm, signal)
      : await SwarmDeletion.networkDeleteMessageOurSwarm(hashes, swarm, signal);
  } catch (error) {
    log.error(`deleteMessagesFromSwarmOnly: ${hashes.size} messages were not deleted`, error);
    return false;
  }
}

function chooseSwarm(conversation: ConversationModel): GroupPubkeyType | PubkeyType {
  const { id } = conversation;
  if (PubKey.is03Pubkey(id)) return id;
  if (conversation.isClosedGroup()) {
    throw new Error('legacy groups are deprecated. Not deleting anything');
  }
  if (conversation.isPrivateAndBlinded()) {
    throw new Error('deleteMessagesFromSwarmOnly does not support blinded conversations');
  }
  return UserUtils.getOurPubKeyStrFromCache() as PubkeyType;
}
