/** The steps that deleting a conversation of any kind needs. */
import { Data } from '../../../data/data';
import { tell } from '../../../shared/events';
import { log } from '../../../util/logger';
import { OpenGroupUtils } from '../../communities/addresses';
import { OpenGroupData } from '../../communities/rooms';
import { deleteAllMessagesByConvoIdNoConfirmation } from '../clear';
import type { ConversationModel } from '../conversation';
import { ConvoHub } from '../registry';

type DeletedType = '1o1' | 'LegacyGroup' | 'Group' | 'Community';

export interface KeepUnsent {
  /** Set it if another device has deleted the chat: the user may be writing in it here. */
  keepUnsent?: boolean;
}

/**
 * Begins to delete a conversation: deletes its messages unless `keepMessages` is set. Returns the
 * conversation, or undefined if it no longer exists.
 */
export async function deleteConvoInitialChecks(
  convoId: string,
  deletedType: DeletedType,
  keepMessages: boolean,
): Promise<ConversationModel | undefined> {
  const convo = ConvoHub.use().get(convoId);
  if (!convo) {
    log.warn(`there is no conversation of the type ${deletedType} to delete`);
    return undefined;
  }
  if (!keepMessages) await deleteAllMessagesByConvoIdNoConfirmation(convoId);
  return convo;
}

export async function removeGroupOrCommunityFromDBAndRedux(convoId: string): Promise<void> {
  await Data.removeConversation(convoId);
  if (OpenGroupUtils.isOpenGroupV2(convoId)) {
    try {
      await OpenGroupData.removeV2OpenGroupRoom(convoId);
    } catch (error) {
      log.warn('removing the room of a community from the database failed:', error);
    }
  }
  ConvoHub.use().drop(convoId);
  tell('conversationsRemoved', [convoId]);
  // A message that arrived during the removal may have stored the conversation again. So delete it and its
  // messages once more.
  await Data.removeAllMessagesInConversation(convoId);
  await Data.removeConversation(convoId);
}
