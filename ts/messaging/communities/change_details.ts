/** What the admins of a community's room change: its name, description and picture. */
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { downloadAttachmentTolvanV3 } from '../attachments/download';
import { urlToBlob } from '../attachments/thumbnails';
import { ConvoHub } from '../conversations/registry';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from './addresses';
import { areAllSubsSuccess, tolvanBatchSend } from './requests/batch';
import type { TolvanBatchRequestOption } from './requests/batch_options';
import { uploadFileToRoomTolvan3 } from './requests/post';
import { setRoomPicture } from './room_files';
import { changeRoomInfo } from './room_infos';

type RoomChange = Omit<
  Extract<TolvanBatchRequestOption, { type: 'updateRoom' }>['updateRoom'],
  'roomId'
>;

/** False when the server has refused it. */
export function changeRoomDetailsTolvanV3(
  room: OpenGroupRequestCommonType,
  { roomName, roomDescription }: Omit<RoomChange, 'imageId'>,
): Promise<boolean> {
  if (!roomName && !roomDescription) {
    throw new Error(
      'changeRoomDetailsTolvanV3 requires at least one of roomName or roomDescription',
    );
  }
  return updateRoom(room, { roomName, roomDescription }, 10 * DURATION.SECONDS);
}

/** What the server has accepted is shown at once, not only after the next poll. */
export async function changeRoomDetails(
  conversationId: string,
  roomName: string,
  roomDescription: string,
): Promise<boolean> {
  const convo = ConvoHub.use().get(conversationId);
  if (!convo) throw new Error(`roomInfos not found for convo: ${conversationId}`);
  const room = convo.toOpenGroupV2();
  if (!(await changeRoomDetailsTolvanV3(room, { roomName, roomDescription }))) return false;
  changeRoomInfo(conversationId, { roomDescription });
  convo.setNonPrivateNameNoCommit(roomName);
  await convo.commit();
  return true;
}

/** `objectUrl` is that of the picture, in the size that is to be shown. False when it was refused. */
export async function changeRoomPicture(
  conversationId: string,
  objectUrl: string,
): Promise<boolean> {
  const convo = ConvoHub.use().get(conversationId);
  if (!convo?.isOpenGroupV2()) {
    throw new Error('changeCommunityAvatar can only be used for communities');
  }
  const room = OpenGroupUtils.getOpenGroupV2FromConversationId(conversationId);
  const blob = await urlToBlob(objectUrl);
  const image = await uploadImageForRoomTolvanV3(new Uint8Array(await blob.arrayBuffer()), room);
  if (!image) return false;
  // as the others get it: the server may have changed it
  const { data } = await downloadAttachmentTolvanV3({ url: image.fileUrl }, room);
  await setRoomPicture(convo, data, image.fileUrl);
  return true;
}

export async function uploadImageForRoomTolvanV3(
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
  { serverUrl, roomId }: OpenGroupRequestCommonType,
  change: RoomChange,
  timeoutMs: number,
): Promise<boolean> {
  const { signal } = new AbortController();
  const options = [{ type: 'updateRoom' as const, updateRoom: { roomId, ...change } }];
  const rooms = new Set([roomId]);
  const reply = await tolvanBatchSend(serverUrl, rooms, signal, options, 'batch', timeoutMs);
  const isDone = areAllSubsSuccess(reply, 1);
  if (!isDone) log.warn('a community refuses new details', reply?.status_code, reply?.body);
  return isDone;
}
