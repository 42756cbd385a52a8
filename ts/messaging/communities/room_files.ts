/** Fetches files and pictures of community rooms. Everybody in a room may read them. */
import { FetchDestination } from '../../network/insecure_node_fetch';
import { isFileUnavailable } from '../../network/network_errors';
import { sendViaOnionV4ToNonSnodeWithRetries } from '../../network/onions/send_to_server';
import { batchGlobalIsSuccess } from '../../network/onions/server_answer';
import type { OpenGroupV2Room } from '../../shared/community_records';
import { roomHasBlindEnabled } from '../../shared/config_records';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { allowOnlyOneAtATime } from '../../util/promise';
import { fromUInt8ArrayToBase64 } from '../../util/string';
import { processAvatarData, storeAvatar } from '../attachments/avatar_image';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { VessaProfileSetAvatarDownloadedAny } from '../profiles/profile_changes';
import { type OpenGroupRequestCommonType, OpenGroupUtils, parseUrl } from './addresses';
import { OpenGroupPollingUtils } from './requests/sign';
import { OpenGroupData } from './rooms';

const TIMEOUT = 30 * DURATION.SECONDS;

interface RoomFile extends OpenGroupRequestCommonType {
  fileId: number | string;
}

/** A room with the URL of its picture. */
type RoomWithPicture = Pick<OpenGroupV2Room, 'serverUrl' | 'roomId' | 'serverPublicKey'> & {
  imageFullUrl: string;
};

const fileDetailsToEndpoint = ({ roomId, fileId }: Omit<RoomFile, 'serverUrl'>) =>
  `/room/${roomId}/file/${fileId}`;

export function fileDetailsToURL(file: RoomFile): string {
  return new URL(file.serverUrl + fileDetailsToEndpoint(file)).href;
}

/** Returns the file id in the URL of a picture, or null if there is none. */
function imageUrlToImageId(url: string | null | undefined): number | null {
  const id = Number(
    parseUrl(url ?? '')
      ?.pathname.split('/')
      .at(-1),
  );
  return Number.isFinite(id) ? id : null;
}

/**
 * Fetches a file. Returns null if it is empty, or if the server requires blinded ids and we don't know that
 * yet. Rejects if the request fails.
 */
export function tolvanV3FetchFileByFileID(
  room: OpenGroupV2Room,
  fileId: string,
): Promise<Uint8Array<ArrayBuffer> | null> {
  return fetchFile({ ...room, fileId }, roomHasBlindEnabled(room), true);
}

/**
 * Returns the room's picture in base64, or null if it can't be fetched. Also works for rooms that we haven't
 * joined.
 */
export async function tolvanV3FetchPreviewBase64(room: RoomWithPicture): Promise<string | null> {
  const fileId = imageUrlToImageId(room.imageFullUrl);
  const picture = fileId ? await fetchFile({ ...room, fileId }, true, false) : null;
  if (!picture) return null;
  const { mainAvatarDetails } = await processAvatarData(picture, false, true);
  return fromUInt8ArrayToBase64(mainAvatarDetails.outputBuffer);
}

/** The last unusable picture of each conversation, so that it is not fetched again with every poll. */
const unusablePictures = new Map<string, string>();

/** Fetches the room's picture and stores it with the conversation, unless the conversation already has it. */
export async function tolvanV3FetchPreviewAndSaveIt(room: RoomWithPicture): Promise<void> {
  const { serverUrl, roomId, imageFullUrl } = room;
  const id = OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomId);
  const findConvo = () => {
    const convo = ConvoHub.use().get(id);
    return convo?.getAvatarPointer() === imageFullUrl ? undefined : convo;
  };
  const fileId = imageUrlToImageId(imageFullUrl);
  if (!fileId || !findConvo()) return;
  if (unusablePictures.get(id) === imageFullUrl) return;
  const isBlinded = roomHasBlindEnabled(OpenGroupData.getV2OpenGroupRoom(id));
  await allowOnlyOneAtATime(`tolvanV3FetchPreview-${serverUrl}-${roomId}`, async () => {
    const picture = await fetchFile({ ...room, fileId }, isBlinded, true).catch(error => {
      log.warn(`the picture of ${id} was not fetched:`, error);
      if (isFileUnavailable(error)) unusablePictures.set(id, imageFullUrl);
      return null;
    });
    // Look up the conversation again. During the download, the user may have left the room, or the picture
    // may have been stored already.
    const convo = findConvo();
    if (!picture || !convo) return;
    try {
      await setRoomPicture(convo, picture, imageFullUrl);
    } catch (error) {
      unusablePictures.set(id, imageFullUrl);
      throw error;
    }
  });
}

export async function setRoomPicture(
  convo: ConversationModel,
  data: Uint8Array,
  avatarPointer: string,
): Promise<void> {
  const paths = await storeAvatar(await processAvatarData(data, false, true));
  await new VessaProfileSetAvatarDownloadedAny({
    convo,
    displayName: null,
    ...paths,
    avatarPointer,
    profileKey: '',
  }).applyChangesIfNeeded();
}

async function fetchFile(
  room: RoomFile & { serverPublicKey: string },
  isBlinded: boolean,
  throwErrors: boolean,
): Promise<Uint8Array<ArrayBuffer> | null> {
  const endpoint = fileDetailsToEndpoint(room);
  const headers = await OpenGroupPollingUtils.getOurOpenGroupHeaders(
    room.serverPublicKey,
    endpoint,
    'GET',
    isBlinded,
  );
  const reply = await sendViaOnionV4ToNonSnodeWithRetries(
    room.serverPublicKey,
    new URL(room.serverUrl + endpoint),
    { headers, useV4: true },
    throwErrors,
    undefined,
    TIMEOUT,
    FetchDestination.TOLVAN,
    'fetchBinaryFromTolvanWithOnionV4',
  );
  // The body of other answers is an error message, not the file.
  if (batchGlobalIsSuccess(reply) && reply?.bodyBinary?.length) return reply.bodyBinary;
  log.warn(`fetching ${endpoint} from a community server failed; status code:`, reply?.status_code);
  return null;
}
