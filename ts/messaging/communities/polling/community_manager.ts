import type { OpenGroupV2Room } from '../../../shared/community_records';
import { stillToCome } from '../../still_to_come';

export class OpenGroupManagerV2 {
  removeRoomFromPolledRooms(_room: Pick<OpenGroupV2Room, 'serverUrl' | 'roomId'>): void {
    stillToCome('asking community servers');
  }
}

const manager = new OpenGroupManagerV2();

export const getOpenGroupManager = () => manager;
