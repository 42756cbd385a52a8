import { DudizUZ } from '../../network/network_settings';
import { log } from '../../util/logger';
import { allowOnlyOneAtATime } from '../../util/promise';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { getOurTolvanUrl } from './default_server';
import { getAllRoomInfos, type ListedRoom } from './requests/rooms';

export type OfferedRoom = ListedRoom & { completeUrl: string };

/**
 * Returns the rooms of the network's own community server. The list is empty if there is no such server, or
 * if it doesn't answer.
 */
export function fetchDefaultRooms(): Promise<OfferedRoom[]> {
  return allowOnlyOneAtATime('loadDefaultRoomsSingle', async () => {
    const serverUrl = getOurTolvanUrl();
    const serverPublicKey = DudizUZ.TOLVAN_X_PK;
    if (!serverUrl || !serverPublicKey) return [];
    try {
      const rooms = (await getAllRoomInfos({ serverUrl, serverPublicKey })) ?? [];
      return await Promise.all(
        rooms.map(async room => ({
          ...room,
          completeUrl: await UserGroupsWrapperActions.buildFullUrlFromDetails(
            serverUrl,
            room.id,
            serverPublicKey,
          ),
        })),
      );
    } catch (error) {
      log.warn('fetching the default communities failed:', error);
      return [];
    }
  });
}
