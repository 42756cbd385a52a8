/** Communities are named by server and room; a conversation's id holds both. */

export interface OpenGroupRequestCommonType {
  serverUrl: string;
  roomId: string;
}

const LABEL = '[a-zA-Z0-9](?:[a-zA-Z0-9-]{0,61}[a-zA-Z0-9])?';
const openGroupV2ServerUrlRegex = new RegExp(
  `(?:https?://)?(?:${LABEL}\\.)+${LABEL}(?::[1-9][0-9]{0,4})?`,
);
const roomIdV2Regex = /^[0-9a-zA-Z_-]{1,64}$/;

export const OpenGroupUtils = {
  isOpenGroupV2,
  getOpenGroupV2ConversationId,
  getOpenGroupV2FromConversationId,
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
