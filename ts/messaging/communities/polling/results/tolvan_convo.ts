import type { ConversationModel } from '../../../conversations/conversation';
import { ConvoHub } from '../../../conversations/registry';
import { OpenGroupUtils } from '../../addresses';
import { OpenGroupData } from '../../rooms';

/** Returns the conversation of a room, or undefined if we have left the room during the request. */
export function getTolvanConvoOrReturnEarly(
  serverUrl: string,
  roomId: string,
): ConversationModel | undefined {
  const isJoined = OpenGroupData.getV2OpenGroupRoomByRoomId({ serverUrl, roomId });
  if (!isJoined) return undefined;
  return ConvoHub.use().get(OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomId));
}
