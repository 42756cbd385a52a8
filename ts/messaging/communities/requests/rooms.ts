/** Fetches the rooms of a community server. */
import {
  batchGlobalIsSuccess,
  isOnionV4JSONSnodeResponse,
} from '../../../network/onions/server_answer';
import { capabilitiesListHasBlindEnabled } from '../../../shared/config_records';
import { DURATION } from '../../../util/constants';
import { cleanForeignName } from '../../../util/foreign_text';
import { log } from '../../../util/logger';
import { roomIdV2Regex } from '../addresses';
import { fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl } from './capabilities';
import { sendJsonViaOnionV4ToTolvan } from './community_requests';

export interface ListedRoom {
  /** The room's short name in URLs. */
  id: string;
  name: string;
  /** The file id of the room's picture. */
  imageId?: string;
}

export interface RoomDetails extends ListedRoom {
  /** The capabilities of the server. */
  capabilities: string[];
}

/** The number of rooms is limited, because all are drawn at once, each with its picture. */
const MOST_ROOMS = 200;

const GET = {
  method: 'GET',
  stringifiedBody: null,
  throwErrors: false,
  timeoutMs: 10 * DURATION.SECONDS,
};

/** Returns the rooms of a server, or undefined if it doesn't answer. */
export async function getAllRoomInfos({
  serverUrl,
  serverPublicKey,
}: {
  serverUrl: string;
  serverPublicKey: string;
}): Promise<ListedRoom[] | undefined> {
  const reply = await sendJsonViaOnionV4ToTolvan({
    ...GET,
    serverUrl,
    serverPubkey: serverPublicKey,
    endpoint: '/rooms',
    blinded: false,
    includeAuthHeaders: false,
  });
  if (!batchGlobalIsSuccess(reply)) {
    log.warn('a community server sent no list of its rooms; status code:', reply?.status_code);
    return undefined;
  }
  const rooms = Array.isArray(reply?.body) ? reply.body : [];
  if (rooms.length === 0) log.warn('a community server lists no rooms');
  return rooms.slice(0, MOST_ROOMS).flatMap(room => readRoom(room) ?? []);
}

/**
 * Fetches the details of a room from its server. The room must already be in the database. Returns null if
 * the room can't be joined now.
 */
export async function openGroupV2GetRoomInfoViaOnionV4({
  serverUrl,
  serverPubkey,
  roomId,
}: {
  serverUrl: string;
  serverPubkey: string;
  roomId: string;
}): Promise<RoomDetails | null> {
  const capabilities = await fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl(serverUrl);
  if (!capabilities?.length) {
    log.warn('a community server sent no capabilities');
    return null;
  }
  const reply = await sendJsonViaOnionV4ToTolvan({
    ...GET,
    serverUrl,
    serverPubkey,
    endpoint: `/room/${roomId}`,
    blinded: capabilitiesListHasBlindEnabled(capabilities),
  });
  const room = isOnionV4JSONSnodeResponse(reply) && readRoom(reply.body);
  if (!room) return null;
  return { ...room, capabilities: [...new Set(capabilities)] };
}

function readRoom(room: Record<string, unknown> | null): ListedRoom | undefined {
  const { token, image_id } = room ?? {};
  const name = cleanForeignName(String(room?.name ?? ''));
  if (typeof token === 'string' && roomIdV2Regex.test(token) && name) {
    return { id: token, name, ...(image_id ? { imageId: String(image_id) } : {}) };
  }
  log.warn('a community server listed a room without token or name');
  return undefined;
}
