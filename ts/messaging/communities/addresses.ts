/** Communities are named by server and room; a conversation's id holds both. */

export interface OpenGroupRequestCommonType {
  serverUrl: string;
  roomId: string;
}

export const OpenGroupUtils = {
  isOpenGroupV2,
  getOpenGroupV2FromConversationId,
};

function isOpenGroupV2(conversationId?: string | null): boolean {
  return Boolean(conversationId?.startsWith('http'));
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
