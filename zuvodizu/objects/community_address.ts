import { bytesOfKey, keyOf } from '../config/key';
import { CONSTANTS } from '../constants';
import { toBytes, toText } from '../crypto/bytes';

interface CommunityAddress {
  /** The address without the server's key. Upper and lower case are different. */
  roomUrl: string;
  /** The server's key in lower case, or null if the address does not contain it. */
  serverKey: string | null;
}

const KEY_PARAMETER = '?public_key=';
const ROOM_URL = /^https?:\/\/[^\s/?#]+(?:\/[^\s?#]*)?\/[^\s/?#]+$/i;
const SERVER_KEY = /^[0-9a-f]{64}$/;

export function parseCommunityUrl(url: string): CommunityAddress {
  const [roomUrl, ...rest] = url.split(KEY_PARAMETER);
  const serverKey = rest.length > 0 ? rest.join(KEY_PARAMETER).toLowerCase() : null;
  const isTooLong = url.length > CONSTANTS.COMMUNITY_FULL_URL_MAX_LENGTH;
  if (isTooLong || !ROOM_URL.test(roomUrl) || (serverKey && !SERVER_KEY.test(serverKey))) {
    throw new Error('not the address of a community');
  }
  return { roomUrl, serverKey: serverKey || null };
}

export function parseFullCommunityUrl(url: string): { roomUrl: string; serverKey: string } {
  const { roomUrl, serverKey } = parseCommunityUrl(url);
  if (!serverKey) throw new Error("the address of the community lacks the server's key");
  return { roomUrl, serverKey };
}

export function buildFullUrl(baseUrl: string, room: string, serverKey: string): string {
  const url = `${baseUrl}/${room}${KEY_PARAMETER}${serverKey.toLowerCase()}`;
  parseFullCommunityUrl(url);
  return url;
}

export function describeCommunity(roomUrl: string, serverKey: string) {
  const slash = roomUrl.lastIndexOf('/');
  return {
    fullUrlWithPubkey: `${roomUrl}${KEY_PARAMETER}${serverKey}`,
    baseUrl: roomUrl.slice(0, slash),
    roomCasePreserved: roomUrl.slice(slash + 1),
    pubkeyHex: serverKey,
  };
}

/** The first letter of a community's record key. Keys of groups and chats begin with other letters. */
export const COMMUNITY_LETTER = 'c';

export function communityKey(roomUrl: string): string {
  return COMMUNITY_LETTER + keyOf(toBytes(roomUrl));
}

export function roomUrlOfKey(key: string): string {
  return toText(bytesOfKey(key.slice(COMMUNITY_LETTER.length)));
}
