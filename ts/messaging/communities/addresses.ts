/**
 * Reads and builds the addresses of community rooms. A conversation's id contains the server's URL and the
 * room.
 */
import { log } from '../../util/logger';

export interface OpenGroupRequestCommonType {
  serverUrl: string;
  roomId: string;
}

export interface ParsedRoom extends OpenGroupRequestCommonType {
  /** In hex, as the user typed it. */
  serverPublicKey: string;
}

const publicKeyParam = 'public_key=';

/**
 * One part of a host name: 1 to 63 characters, with no hyphen at either end.
 */
const LABEL = '[a-zA-Z0-9](?:[a-zA-Z0-9-]{0,61}[a-zA-Z0-9])?';
const SERVER_URL = `(?:https?://)?(?:${LABEL}\\.)+${LABEL}(?::[1-9][0-9]{0,4})?`;
const ROOM_ID = '[0-9a-zA-Z_-]{1,64}';

const openGroupV2ServerUrlRegex = new RegExp(SERVER_URL);
export const roomIdV2Regex = new RegExp(`^${ROOM_ID}$`);
/** Matches the complete URL that people share: the room with the public key of its server. */
export const openGroupV2CompleteURLRegex = new RegExp(
  `^${SERVER_URL}/${ROOM_ID}\\?${publicKeyParam}[0-9a-fA-F]{64}$`,
);

export const OpenGroupUtils = {
  isOpenGroupV2,
  getOpenGroupV2ConversationId,
  getOpenGroupV2FromConversationId,
  prefixify,
  getCompleteUrlFromRoom,
};

function isOpenGroupV2(conversationId?: string | null): boolean {
  return Boolean(conversationId?.startsWith('http'));
}

function getOpenGroupV2ConversationId(serverUrl: string, roomId: string): string {
  if (!roomIdV2Regex.test(roomId)) {
    throw new Error('getOpenGroupV2ConversationId: Invalid roomId');
  }
  if (!openGroupV2ServerUrlRegex.test(serverUrl)) {
    throw new Error('getOpenGroupV2ConversationId: Invalid serverUrl');
  }
  return `${serverUrl}/${roomId}`;
}

function getOpenGroupV2FromConversationId(conversationId: string): OpenGroupRequestCommonType {
  if (!isOpenGroupV2(conversationId)) throw new Error('Not a v2 open group convo id');
  const schemeEnd = conversationId.indexOf('://');
  if (schemeEnd < 0) throw new Error('We need :// to be present in an opengroup URL');
  return {
    serverUrl: conversationId.slice(0, conversationId.indexOf('/', schemeEnd + 4)),
    roomId: conversationId.slice(conversationId.lastIndexOf('/') + 1),
  };
}

/**
 * Without a scheme, the server gets http, not https.
 */
function prefixify(server: string): string {
  return /^https?:\/\//.test(server) ? server : `http://${server}`;
}

function getCompleteUrlFromRoom({ serverUrl, roomId, serverPublicKey }: ParsedRoom): string {
  if (!serverUrl || !roomId || !serverPublicKey) {
    throw new Error('getCompleteUrlFromRoom needs serverPublicKey, roomId and serverUrl to be set');
  }
  return `${serverUrl}/${roomId}?${publicKeyParam}${serverPublicKey}`;
}

/** Reads the complete URL of a room. Returns undefined if the text is something else. */
export function parseOpenGroupV2(completeUrl: string): ParsedRoom | undefined {
  const text = completeUrl.trim();
  // The scheme must be added before parsing: in `chat.example:8080/a`, the URL parser would take
  // `chat.example:` as the scheme.
  const url = openGroupV2CompleteURLRegex.test(text) && parseUrl(prefixify(text));
  if (!url) {
    log.warn('Invalid Opengroup v2 join URL:', text);
    return undefined;
  }
  return {
    serverUrl: url.origin,
    roomId: url.pathname.slice(1),
    serverPublicKey: url.search.slice(`?${publicKeyParam}`.length),
  };
}

/**
 * Returns undefined where the `URL` constructor would throw.
 */
export function parseUrl(text: string): URL | undefined {
  return URL.canParse(text) ? new URL(text) : undefined;
}
