/**
 * Stores which messages this device has sent to communities. If the user removes such a message before a poll
 * returns it, the poll must not add it again.
 */
import { Data } from '../../data/data';
import type { OpenGroupV2Room } from '../../shared/community_records';
import type { ConversationModel } from '../conversations/conversation';
import { OpenGroupUtils } from './addresses';
import { OpenGroupData } from './rooms';

/**
 * How many of the latest messages are stored for each room. Older ones are not needed, because a poll
 * normally returns a message within seconds.
 */
const KEPT = 50;

/**
 * Stores that this device has sent the message. Call it before sending: the message may reach the server
 * although we never get its answer.
 */
export async function notePostedHere(
  { serverUrl, roomId }: Pick<OpenGroupV2Room, 'serverUrl' | 'roomId'>,
  messageId: string,
  signedAt: number,
): Promise<void> {
  const conversationId = OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomId);
  await OpenGroupData.changeRooms([conversationId], ({ postedHere = [] }) => ({
    postedHere: [...postedHere, { messageId, signedAt }].slice(-KEPT),
  }));
}

/**
 * Stores whether the user has deleted these messages of a room for everyone. The server may have a second copy of
 * them, if its answer to the first one got lost. That copy has to be deleted once a poll returns it.
 */
export function noteDeletedForEveryone(
  roomId: string,
  messageIds: string[],
  isDeletedForEveryone: boolean,
): Promise<void> {
  return OpenGroupData.changeRooms([roomId], ({ postedHere = [] }) => ({
    postedHere: postedHere.map(posted =>
      messageIds.includes(posted.messageId) ? { ...posted, isDeletedForEveryone } : posted,
    ),
  }));
}

/** Returns true if this device has deleted the room's post with this signed time for everyone. */
export const wasDeletedForEveryone = (roomId: string, signedAt: number): boolean =>
  Boolean(
    OpenGroupData.getV2OpenGroupRoom(roomId)?.postedHere?.some(
      posted => posted.signedAt === signedAt && posted.isDeletedForEveryone,
    ),
  );

/**
 * Returns true if the message with this signed time was posted by this device and removed here since. `convo`
 * is a room, or the chat with a member of a community.
 */
export async function wasPostedAndRemovedHere(
  convo: ConversationModel,
  signedAt: number,
): Promise<boolean> {
  // The record of a direct message is in `postedHere` of the room through which it was sent. We don't know
  // which room that was, so search all of them.
  const rooms = convo.isOpenGroupV2()
    ? [OpenGroupData.getV2OpenGroupRoom(convo.id)]
    : [...OpenGroupData.getAllV2OpenGroupRoomsMap().values()];
  const ids = rooms
    .flatMap(room => room?.postedHere ?? [])
    .filter(posted => posted.signedAt === signedAt)
    .map(({ messageId }) => messageId);
  return ids.length > 0 && (await Data.getMessagesById(ids)).length === 0;
}
