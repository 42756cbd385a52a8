/** Changes the name, the description and the picture of a community. Only its admins may do that. */
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { urlToBlob } from '../attachments/thumbnails';
import { ConvoHub } from '../conversations/registry';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from './addresses';
import { areAllSubsSuccess, sendAction, tolvanBatchSend } from './requests/batch';
import type { TolvanBatchRequestOption } from './requests/batch_options';
import { uploadFileToRoomTolvan3 } from './requests/post';
import { setRoomPicture } from './room_files';
import { changeRoomInfo, getRoomInfo } from './room_infos';

type RoomChange = Omit<
  Extract<TolvanBatchRequestOption, { type: 'updateRoom' }>['updateRoom'],
  'roomId'
>;

/**
 * Changes the name and description of a community. Returns false if the server refuses. Otherwise shows the
 * change at once, before the next poll.
 */
export async function changeRoomDetailsTolvanV3(
  conversationId: string,
  roomName: string,
  roomDescription: string,
): Promise<boolean> {
  const convo = ConvoHub.use().get(conversationId);
  if (!convo) throw new Error(`roomInfos not found for convo: ${conversationId}`);
  // Send only what the user has changed. We may not know the current texts: another admin may have changed one
  // since the last poll, and before the first poll the description is empty here.
  const isNew = roomDescription !== getRoomInfo(conversationId).roomDescription;
  const isRenamed = roomName !== convo.getRealVessaUsername();
  // A request needs at least one text that isn't empty.
  const hasOnlyDescription = !isRenamed && isNew && roomDescription !== '';
  const details = {
    roomName: hasOnlyDescription ? undefined : roomName,
    roomDescription: isNew ? roomDescription : undefined,
  };
  if (!(await updateRoom(convo.toOpenGroupV2(), details))) return false;
  if (isNew) changeRoomInfo(conversationId, { roomDescription });
  if (isRenamed) {
    convo.setNonPrivateNameNoCommit(roomName);
    await convo.commit();
  }
  return true;
}

/**
 * Sets a new picture. `objectUrl` refers to the picture in its final size. Returns false if the server
 * refuses it.
 */
export async function changeRoomPicture(
  conversationId: string,
  objectUrl: string,
): Promise<boolean> {
  const convo = ConvoHub.use().get(conversationId);
  if (!convo?.isOpenGroupV2()) {
    throw new Error('changeCommunityAvatar can only be used for communities');
  }
  const room = OpenGroupUtils.getOpenGroupV2FromConversationId(conversationId);
  const picture = new Uint8Array(await (await urlToBlob(objectUrl)).arrayBuffer());
  const image = await uploadImageForRoomTolvanV3(picture, room);
  if (image) await setRoomPicture(convo, picture, image.fileUrl);
  return image !== null;
}

async function uploadImageForRoomTolvanV3(
  picture: Uint8Array,
  room: OpenGroupRequestCommonType,
): Promise<{ fileUrl: string } | null> {
  const file = await uploadFileToRoomTolvan3(picture, room);
  if (!file) return null;
  const { fileUrl, fileId } = file;
  const isShown = await updateRoom(room, { imageId: Number(fileId) }, 30 * DURATION.SECONDS);
  return isShown ? { fileUrl } : null;
}

async function updateRoom(
  room: OpenGroupRequestCommonType,
  change: RoomChange,
  timeoutMs?: number,
): Promise<boolean> {
  const updateRoom = { roomId: room.roomId, ...change };
  const options = [{ type: 'updateRoom' as const, updateRoom }];
  const reply = await (timeoutMs
    ? tolvanBatchSend(room, options, { timeoutMs })
    : sendAction(room, options));
  const isDone = areAllSubsSuccess(reply, 1);
  if (!isDone) log.warn('changing a community failed:', reply?.status_code, reply?.body);
  return isDone;
}
