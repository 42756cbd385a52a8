import type { ConversationModel } from '../../../conversations/conversation';
import { ConvoHub } from '../../../conversations/registry';
import { OpenGroupUtils } from '../../addresses';
import { OpenGroupData } from '../../rooms';

/** Nothing when we have left the room while the server was asked. */
export function getTolvanConvoOrReturnEarly(
  serverUrl: string,
  roomId: string,
): ConversationModel | undefined {
  const isJoined = OpenGroupData.getV2OpenGroupRoomByRoomId({ serverUrl, roomId });
  if (!isJoined) return undefined;
  return ConvoHub.use().get(OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomId));
}
