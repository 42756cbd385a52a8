/** Fetches the capabilities of a community server, and stores them with each of its rooms. */
import isEqual from 'lodash/isEqual.js';
import { batchGlobalIsSuccess } from '../../../network/onions/server_answer';
import { roomHasBlindEnabled } from '../../../shared/config_records';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { hasOurBlindedIdOn } from '../blinded_ids';
import { OpenGroupData } from '../rooms';
import { sendJsonViaOnionV4ToTolvan } from './community_requests';

const TIMEOUT = 10 * DURATION.SECONDS;
/** Limits against hostile servers. Normal ones have less than ten capabilities with short names. */
const MOST_CAPABILITIES = 100;
const LONGEST_NAME = 100;

/**
 * Fetches, stores and returns the capabilities of a server. Returns undefined if we are in none of its rooms,
 * or if it doesn't send them.
 */
export async function fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl(
  serverUrl: string,
): Promise<string[] | undefined> {
  const [room] = OpenGroupData.getV2OpenGroupRoomsByServerUrl(serverUrl);
  if (!room) return undefined;
  const capabilities = await capabilitiesFetchForServer(serverUrl, room.serverPublicKey);
  if (!capabilities) return undefined;
  return saveCapabilities(serverUrl, capabilities);
}

/**
 * Stores the capabilities of a server with each of its rooms. `told` is the sorted list that the server has
 * sent. Returns the stored list, or undefined if we have left all rooms of the server.
 *
 * Once we have a blinded id on a server, we keep it, even if the server no longer lists this capability.
 * Otherwise the server could find out our account by leaving it out.
 */
export async function saveCapabilities(
  serverUrl: string,
  told: string[],
): Promise<string[] | undefined> {
  // Read the rooms only now, since they may have changed during the request.
  const rooms = OpenGroupData.getV2OpenGroupRoomsByServerUrl(serverUrl);
  if (rooms.length === 0) return undefined;
  const isBlinded = rooms.some(roomHasBlindEnabled) || hasOurBlindedIdOn(rooms[0].serverPublicKey);
  const capabilities = isBlinded ? [...new Set([...told, 'blind'])].sort() : told;
  const changed = rooms.filter(room => !isEqual(room.capabilities?.toSorted(), capabilities));
  await OpenGroupData.changeRooms(
    changed.map(room => room.conversationId),
    () => ({ capabilities }),
  );
  return capabilities;
}

async function capabilitiesFetchForServer(
  serverUrl: string,
  serverPubkey: string,
): Promise<string[] | null> {
  const reply = await sendJsonViaOnionV4ToTolvan({
    serverUrl,
    serverPubkey,
    endpoint: '/capabilities',
    method: 'GET',
    // Use a blinded id: every server accepts them, and we don't know yet whether this one requires them.
    blinded: true,
    stringifiedBody: null,
    throwErrors: false,
    timeoutMs: TIMEOUT,
  });
  if (!batchGlobalIsSuccess(reply)) {
    log.warn('Capabilities Request Got unknown status code; res:', reply?.status_code);
    return null;
  }
  return reply?.body ? parseCapabilities(reply.body) : [];
}

export function parseCapabilities(body: unknown): string[] | null {
  const list = (body as { capabilities?: unknown } | null | undefined)?.capabilities;
  if (!Array.isArray(list)) return null;
  const isName = (name: unknown) => typeof name === 'string' && name.length <= LONGEST_NAME;
  return list.filter(isName).slice(0, MOST_CAPABILITIES).sort();
}
