/** Sends posts, direct messages and files to a community server. */
import { UserUtils } from '../../../identity/user';
import { batchGlobalIsSuccess } from '../../../network/onions/server_answer';
import type { OpenGroupV2Room } from '../../../shared/community_records';
import { roomHasBlindEnabled } from '../../../shared/config_records';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { OpenGroupData } from '../rooms';
import { OpenGroupMessageV2 } from './community_message';
import { sendBinaryViaOnionV4ToTolvan, sendJsonViaOnionV4ToTolvan } from './community_requests';
import { waitOutOutage } from './outage';
import { OpenGroupPollingUtils } from './sign';

/** A message that we post. The server stores it with its own time. */
interface CommunityPost {
  base64EncodedData: string;
  /** In milliseconds. */
  sentTimestamp: number;
  /** The ids of the attached files on the server. */
  filesToLink?: string[];
}

export interface PostedMessage {
  serverId?: number;
  /** The server's time in milliseconds. */
  serverTimestamp: number;
}

type Room = Pick<OpenGroupV2Room, 'serverUrl' | 'roomId'>;

const POST_TIMEOUT = 10 * DURATION.SECONDS;
const UPLOAD_TIMEOUT = 30 * DURATION.SECONDS;

export async function sendTolvanMessageOnionV4(
  room: Room,
  post: CommunityPost,
  blinded: boolean,
): Promise<PostedMessage> {
  const serverKey = findServerKey(room);
  const message = new OpenGroupMessageV2(post);
  const signed = blinded
    ? await message.signWithBlinding(serverKey)
    : await message.sign(await UserUtils.getIdentityKeyPair());
  const endpoint = `/room/${room.roomId}/message`;
  const request = { room, serverKey, endpoint, blinded, json: signed.toJson() };
  const { id, data, posted, vessa_id, signature } = await postJson(
    request,
    'sendTolvanMessageOnionV4',
  );
  const { serverId, sentTimestamp } = OpenGroupMessageV2.fromJson({
    data,
    server_id: id,
    public_key: vessa_id,
    timestamp: toMilliseconds(posted),
    signature,
  });
  return { serverId, serverTimestamp: sentTimestamp };
}

/** Sends a direct message to a member. */
export async function sendMessageOnionV4BlindedRequest(
  room: Room,
  post: CommunityPost,
  recipientBlindedId: string,
): Promise<PostedMessage> {
  const serverKey = findServerKey(room);
  const signed = await new OpenGroupMessageV2(post).signWithBlinding(serverKey);
  const endpoint = `/inbox/${recipientBlindedId}`;
  const json = signed.toBlindedMessageRequestJson();
  const request = { room, serverKey, endpoint, blinded: true, json };
  const { id, posted_at } = await postJson(request, 'sendMessageOnionV4BlindedRequest');
  if (!id || !posted_at) {
    throw new Error('Could not blinded message request, server returned invalid data');
  }
  return { serverId: id as number, serverTimestamp: toMilliseconds(posted_at) };
}

/** Uploads a file that everybody in the room may read. Returns null if that fails. */
export async function uploadFileToRoomTolvan3(
  content: Uint8Array,
  { serverUrl, roomId }: Room,
): Promise<{ fileUrl: string; fileId: string } | null> {
  const room = OpenGroupData.getV2OpenGroupRoomByRoomId({ serverUrl, roomId });
  if (!content?.length || !room?.serverPublicKey) return null;
  const endpoint = `/room/${roomId}/file`;
  const upload = () =>
    sendBinaryViaOnionV4ToTolvan({
      serverUrl,
      serverPubkey: room.serverPublicKey,
      endpoint,
      method: 'POST',
      blinded: roomHasBlindEnabled(room),
      bodyBinary: content,
      throwErrors: true,
      timeoutMs: UPLOAD_TIMEOUT,
    });
  const reply = await waitOutOutage(upload).catch(error => {
    log.warn(`uploading a file to the room ${roomId} failed:`, error);
    return null;
  });
  const id = (reply?.body as { id?: unknown } | null | undefined)?.id;
  if (!batchGlobalIsSuccess(reply) || typeof id !== 'number') return null;
  return { fileUrl: `${serverUrl}${endpoint}/${id}`, fileId: `${id}` };
}

/** Returns the public key of the room's server. Throws if we have not joined the room. */
export function findServerKey({ serverUrl, roomId }: Room): string {
  const rooms = OpenGroupPollingUtils.getAllValidRoomInfos(serverUrl, new Set([roomId]));
  if (!rooms) throw new Error(`Could not find tolvan pubkey of url:${serverUrl}`);
  return rooms[0].serverPublicKey;
}

interface RoomRequest {
  room: Room;
  serverKey: string;
  endpoint: string;
  blinded: boolean;
  json?: object;
}

async function postJson(request: RoomRequest, caller: string): Promise<Record<string, unknown>> {
  const body = await sendToRoom('POST', request, caller);
  if (!body) throw new Error('postMessage parsing failed');
  return body;
}

/** Sends a request and returns the body of the response. Throws if the server refuses the request. */
export async function sendToRoom(
  method: 'POST' | 'PUT' | 'DELETE',
  { room, serverKey, endpoint, blinded, json }: RoomRequest,
  caller: string,
): Promise<Record<string, unknown> | undefined> {
  const reply = await waitOutOutage(() =>
    sendJsonViaOnionV4ToTolvan({
      serverUrl: room.serverUrl,
      serverPubkey: serverKey,
      endpoint,
      method,
      blinded,
      stringifiedBody: json ? JSON.stringify(json) : null,
      throwErrors: true,
      timeoutMs: POST_TIMEOUT,
    }),
  );
  if (!batchGlobalIsSuccess(reply)) {
    throw new Error(`${caller}: invalid status code: ${reply?.status_code}`);
  }
  return reply?.body as Record<string, unknown> | undefined;
}

/** Converts the times of servers, which are in seconds with a fraction. */
function toMilliseconds(seconds: unknown): number {
  return Math.floor(Number(seconds) * 1000);
}
