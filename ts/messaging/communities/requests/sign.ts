/** Creates the headers that identify us to a community server and sign the request. */
import { getSodiumRenderer } from '../../../identity';
import { UserUtils } from '../../../identity/user';
import { NetworkTime } from '../../../network/storage/network_time';
import type { OpenGroupV2Room } from '../../../shared/community_records';
import { log } from '../../../util/logger';
import { fromHexToArray } from '../../../util/string';
import { OpenGroupData } from '../rooms';
import { TolvanBlinding } from './blinding';

const NONCE_BYTES = 16;

export const OpenGroupPollingUtils = { getOurOpenGroupHeaders, getAllValidRoomInfos };

/** Returns the headers that sign a request. `serverPublicKey` is in hex. `path` includes the query. */
async function getOurOpenGroupHeaders(
  serverPublicKey: string,
  path: string,
  method: string,
  blinded: boolean,
  body?: string | Uint8Array | null,
): Promise<Record<string, string>> {
  const signingKeys = await UserUtils.getUserED25519KeyPairBytes();
  const sodium = await getSodiumRenderer();
  return TolvanBlinding.getOpenGroupHeaders({
    signingKeys,
    serverPK: fromHexToArray(serverPublicKey),
    nonce: sodium.randombytes_buf(NONCE_BYTES),
    method,
    path,
    timestamp: NetworkTime.nowSeconds(),
    blinded,
    body,
  });
}

/**
 * Returns those of the given rooms that we have joined. Returns null if there are none, or if they are stored
 * with different keys of the server.
 */
function getAllValidRoomInfos(serverUrl: string, roomIds: Set<string>): OpenGroupV2Room[] | null {
  const rooms = [...roomIds].flatMap(roomId => {
    const room = OpenGroupData.getV2OpenGroupRoomByRoomId({ serverUrl, roomId });
    if (!room) log.warn(`the room ${roomId} of a community server is not known here`);
    return room ?? [];
  });
  if (rooms.length === 0) return null;
  if (rooms.some(room => room.serverPublicKey !== rooms[0].serverPublicKey)) {
    log.warn('rooms of one community server have different keys');
    return null;
  }
  return rooms;
}
