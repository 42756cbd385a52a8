import type { OpenGroupV2Room } from '../../../shared/community_records';
import type { ConversationModel } from '../../conversations/conversation';
import { stillToCome } from '../../still_to_come';

export class OpenGroupManagerV2 {
  /** Nothing when the room's details could not be fetched. */
  async attemptConnectionV2OneAtATime(
    _serverUrl: string,
    _roomId: string,
    _serverPublicKey: string,
  ): Promise<ConversationModel | undefined> {
    stillToCome('joining communities');
  }

  removeRoomFromPolledRooms(_room: Pick<OpenGroupV2Room, 'serverUrl' | 'roomId'>): void {
    stillToCome('asking community servers');
  }
}

const manager = new OpenGroupManagerV2();

export const getOpenGroupManager = () => manager;
