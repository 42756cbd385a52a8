import type { OpenGroupV2Room } from '../../../shared/community_records';
import { log } from '../../../util/logger';
import { handleCommunitiesUpdate } from '../../config_sync/apply/communities';
import { ConvoHub } from '../../conversations/registry';
import { OpenGroupData } from '../rooms';
import { getOpenGroupManager } from './community_manager';

/** Also follows what our other devices have joined and left, where this one could not do so before. */
export async function startPollingCommunities(): Promise<void> {
  await getOpenGroupManager().startPolling(getAllValidOpenGroupV2ConversationRoomInfos);
  handleCommunitiesUpdate().catch(error => {
    log.warn('the communities of our configuration were not gone through', error);
  });
}

/** A room without its conversation was left, or never joined to the end. */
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
