/** Changes the name, the description and the picture of a community. Only its admins may do that. */
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { urlToBlob } from '../attachments/thumbnails';
import { ConvoHub } from '../conversations/registry';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from './addresses';
import { areAllSubsSuccess, getSubReplies, sendAction, tolvanBatchSend } from './requests/batch';
import type { TolvanBatchRequestOption } from './requests/batch_options';
import { uploadFileToRoomTolvan3 } from './requests/post';
import { type PolledRoomInfo, setPollInfo } from './room_details';
import { setRoomPicture } from './room_files';
import { changeRoomInfo, getRoomInfo } from './room_infos';

type RoomChange = Omit<
  Extract<TolvanBatchRequestOption, { type: 'updateRoom' }>['updateRoom'],
  'roomId'
>;

/**
 * Changes the name and description of a community. Leave out a text that stays as it is. Returns false if the
 * server refuses. Otherwise shows the change at once, before the next poll.
 */
export async function changeRoomDetailsTolvanV3(
  conversationId: string,
  roomName?: string,
  roomDescription?: string,
): Promise<boolean> {
  const convo = ConvoHub.use().get(conversationId);
  if (!convo) throw new Error(`roomInfos not found for convo: ${conversationId}`);
  // Send only what the user has changed. We may not know the current texts: another admin may have changed one
  // since the last poll, and before the first poll the description is empty here.
  const isNew =
    roomDescription !== undefined &&
    roomDescription !== getRoomInfo(conversationId).roomDescription;
  const isRenamed = roomName !== undefined && roomName !== convo.getRealVessaUsername();
  // A request needs at least one text that isn't empty. So if the description is removed, send the present name.
  const needsName = !isRenamed && roomDescription === '';
  if (needsName && !(await refreshRoomDetails(conversationId))) return false;
  const presentName = needsName ? convo.getRealVessaUsername() : undefined;
  const details = {
    roomName: isRenamed ? roomName : presentName,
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

/** Fetches the details of a community now, instead of with the next poll. Returns false if that fails. */
export async function refreshRoomDetails(conversationId: string): Promise<boolean> {
  const convo = ConvoHub.use().getOrThrow(conversationId);
  const room = convo.toOpenGroupV2();
  const pollInfo = { roomId: room.roomId, infoUpdated: 0 };
  const reply = await sendAction(room, [{ type: 'pollInfo', pollInfo }]);
  if (!areAllSubsSuccess(reply, 1)) return false;
  await setPollInfo(convo, getSubReplies(reply)[0].body as PolledRoomInfo);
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
