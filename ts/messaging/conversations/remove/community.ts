/*
 * Removes a community from this device: its messages go first, then its room leaves polling, and
 * after that its configuration entries and its stored conversation are deleted. An id without a
 * conversation, or one of another kind, ends the deletion before any of the later steps.
 */
import { tell } from '../../../shared/events';
import { log } from '../../../util/logger';
import { getOpenGroupManager } from '../../communities/polling/community_manager';
import { OpenGroupData } from '../../communities/rooms';
import { VessaUtilConvoInfoVolatile } from '../../config_sync/mirrors/convo_info_volatile';
import { VessaUtilUserGroups } from '../../config_sync/mirrors/user_groups';
import { readAfterSaves } from '../commit';
import {
  deleteConvoInitialChecks,
  type KeepUnsent,
  removeGroupOrCommunityFromDBAndRedux,
} from './shared_steps';

export async function deleteCommunity(
  convoId: string,
  { keepUnsent = false }: KeepUnsent = {},
): Promise<void> {
  const convo = await deleteConvoInitialChecks(convoId, 'Community', false);
  if (!convo?.isOpenGroupV2()) return;
  if (!keepUnsent) tell('chatDeleted', convoId);
  // Look up the room now, since removeGroupOrCommunityFromDBAndRedux deletes its record.
  const room = OpenGroupData.getV2OpenGroupRoom(convoId);
  if (room) getOpenGroupManager().removeRoomFromPolledRooms(room);
  await removeCommunityFromWrappers(convoId);
  await removeGroupOrCommunityFromDBAndRedux(convoId);
  // A message that arrived during the removal may have added the community to our configuration again, so
  // remove it a second time.
  await readAfterSaves(convoId, () => removeCommunityFromWrappers(convoId));
}

async function removeCommunityFromWrappers(convoId: string): Promise<void> {
  try {
    // The user groups entry goes last because it supplies the full URL. If the first removal
    // throws, the second pass can still find the entry.
    for (const { fullUrlWithPubkey } of await VessaUtilUserGroups.findEntriesOfCommunity(convoId)) {
      await VessaUtilConvoInfoVolatile.removeCommunityFromWrapper(convoId, fullUrlWithPubkey);
      await VessaUtilUserGroups.removeCommunityFromWrapper(convoId, fullUrlWithPubkey);
    }
  } catch (error) {
    // Only log the failure, so that deleteCommunity still removes the conversation from the
    // database.
    log.warn(`removing ${convoId} from the configuration failed:`, error);
  }
}
