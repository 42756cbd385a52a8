export const CONVERSATIONS_TABLE = 'conversations';
export const MESSAGES_TABLE = 'messages';
export const MESSAGES_FTS_TABLE = 'messages_fts';
export const NODES_FOR_PUBKEY_TABLE = 'nodesForPubkey';
export const OPEN_GROUP_ROOMS_V2_TABLE = 'openGroupRoomsV2';
export const IDENTITY_KEYS_TABLE = 'identityKeys';
export const GUARD_NODE_TABLE = 'guardNodes';
export const ITEMS_TABLE = 'items';
export const ATTACHMENT_DOWNLOADS_TABLE = 'attachment_downloads';
export const CLOSED_GROUP_V2_KEY_PAIRS_TABLE = 'encryptionKeyPairsForClosedGroupV2';
export const LAST_HASHES_TABLE = 'lastHashes';
export const SEEN_MESSAGE_TABLE = 'seenMessages';

/**
 * Columns of the messages table that are computed when a message is saved. The message's record does not
 * contain them.
 */
export const MessageColumns = {
  /**
   * The server time, otherwise the sent time, otherwise the received time. All lists of messages are sorted
   * by it.
   */
  coalesceSentAndReceivedAt: 'sort_timestamp_full',
  mentionsUs: 'mentions_us',
} as const;
