import type { OpenGroupV2Room } from '../../../shared/community_records';
import { log } from '../../../util/logger';
import { handleCommunitiesUpdate } from '../../config_sync/apply/communities';
import { ConvoHub } from '../../conversations/registry';
import { OpenGroupData } from '../rooms';
import { getOpenGroupManager } from './community_manager';

/**
 * Starts polling the joined communities. Then joins and leaves communities to match our configuration, in
 * case that has failed before.
 */
export async function startPollingCommunities(): Promise<void> {
  await getOpenGroupManager().startPolling(getAllValidOpenGroupV2ConversationRoomInfos);
  handleCommunitiesUpdate().catch(error => {
    log.warn('updating the communities from our configuration failed:', error);
  });
}

/**
 * Returns the joined rooms. Removes rooms without a conversation, which were left or never joined completely.
 */
async function getAllValidOpenGroupV2ConversationRoomInfos(): Promise<OpenGroupV2Room[]> {
  const rooms = OpenGroupData.getAllV2OpenGroupRoomsMap();
  for (const id of rooms.keys()) {
    if (ConvoHub.use().get(id)) continue;
    rooms.delete(id);
    try {
      await OpenGroupData.removeV2OpenGroupRoom(id);
    } catch (error) {
      log.warn('cleanup roomInfos error', error);
    }
  }
  return [...rooms.values()];
}
