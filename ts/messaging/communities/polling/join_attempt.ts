import { tStripped } from '../../../localization/locale_tools';
import { NetworkTime } from '../../../network/storage/network_time';
import type { OpenGroupV2Room } from '../../../shared/community_records';
import { CONVERSATION_PRIORITIES } from '../../../shared/conversation_records';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { repeatUntilTrue } from '../../../util/retry';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { VessaUtilUserGroups } from '../../config_sync/mirrors/user_groups';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { flushUIRefresh } from '../../conversations/ui_refresh';
import { OpenGroupUtils } from '../addresses';
import { openGroupV2GetRoomInfoViaOnionV4, type RoomDetails } from '../requests/rooms';
import { OpenGroupData } from '../rooms';

const ATTEMPTS = 3;
const PAUSE = DURATION.SECONDS;

interface Joined {
  room: OpenGroupV2Room;
  convo: ConversationModel;
}

/**
 * Joins a room. Returns undefined if that fails, or if `isWanted` returns false once the server has answered.
 * The room stays in our configuration even then: our other devices may have joined it.
 */
export async function attemptConnectionV2(
  given: Pick<OpenGroupV2Room, 'serverUrl' | 'roomId' | 'serverPublicKey'>,
  isWanted?: () => Promise<boolean>,
): Promise<Joined | undefined> {
  const { serverUrl, roomId } = given;
  const conversationId = OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomId);
  if (isJoined(conversationId)) throw new Error(tStripped('communityJoinedAlready'));
  const room: OpenGroupV2Room = { ...given, conversationId };
  try {
    const details = await fetchDetails(room);
    if (isWanted && !(await isWanted())) throw new Error('the room was left in the meantime');
    return await join(room, details);
  } catch (error) {
    log.warn('Failed to join open group v2', error);
    if (!isJoined(conversationId)) {
      await OpenGroupData.removeV2OpenGroupRoom(conversationId);
    }
    return undefined;
  }
}

/**
 * Returns true if we have completely joined the room. If the application ended before that, the room's
 * conversation may exist, but it is not active, so the user doesn't see it.
 */
const isJoined = (conversationId: string) =>
  Boolean(ConvoHub.use().get(conversationId)?.isActive());

async function fetchDetails(room: OpenGroupV2Room): Promise<RoomDetails> {
  const { serverUrl, roomId, serverPublicKey: serverPubkey } = room;
  const fetchOnce = async () => {
    // Save the room first: the request reads the server's key from it.
    await OpenGroupData.saveV2OpenGroupRoom(room);
    return openGroupV2GetRoomInfoViaOnionV4({ serverUrl, serverPubkey, roomId });
  };
  const details = await repeatUntilTrue(fetchOnce, { attempts: ATTEMPTS, pause: PAUSE });
  if (!details) throw new Error("Couldn't join open group v2 after multiple attempts");
  return details;
}

/**
 * Stores the room and creates its conversation. Uses the room's id as the server writes it, which may differ
 * from what the user has typed.
 */
async function join(typed: OpenGroupV2Room, details: RoomDetails): Promise<Joined> {
  const { id: roomId, name: roomName, imageId: imageID, capabilities } = details;
  const conversationId = OpenGroupUtils.getOpenGroupV2ConversationId(typed.serverUrl, roomId);
  const isNew = !isJoined(conversationId);
  const known = isNew ? undefined : OpenGroupData.getV2OpenGroupRoom(conversationId);
  const told = { roomId, conversationId, imageID, roomName, capabilities };
  const room = { ...(known ?? typed), ...told };
  await OpenGroupData.saveV2OpenGroupRoom(room);
  if (conversationId !== typed.conversationId) {
    await OpenGroupData.removeV2OpenGroupRoom(typed.conversationId);
  }
  if (isNew) await forgetDeletion(conversationId);
  const convo = await ConvoHub.use().getOrCreateAndWait(conversationId, 'group');
  const now = NetworkTime.now();
  convo.setActiveAt(now);
  if (isNew) {
    convo.setLastJoinedTimestamp(now);
    await convo.setPriorityFromWrapper(CONVERSATION_PRIORITIES.default, false);
  }
  convo.setNonPrivateNameNoCommit(roomName);
  convo.setIsTrustedForAttachmentDownload(true);
  try {
    await convo.commit();
  } catch (error) {
    // Otherwise the room would count as joined, but nothing would poll it.
    if (isNew) convo.setActiveAt(0);
    throw error;
  }
  // Update the screens now: the conversation may be opened at once, and needs its name.
  flushUIRefresh();
  return { room, convo };
}

/**
 * Lets the user join a room again right after another device has left it. Without this, our configuration
 * would ignore the room for another minute.
 */
async function forgetDeletion(conversationId: string): Promise<void> {
  const entries = await VessaUtilUserGroups.findEntriesOfCommunity(conversationId);
  if (entries.length > 0) return;
  // The entry is already gone, but erasing it makes our configuration accept a new one at once.
  await UserGroupsWrapperActions.eraseCommunityByFullUrl(conversationId);
}
