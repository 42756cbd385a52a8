/** All database operations of the page. */
import type { MessageAttributes } from '../shared/message_records';
import type { LastHash, SeenMessageHash, StoredMessage } from '../shared/sql_operations';
import { toHex } from '../util/string';
import { messageChanges } from './change_messages';
import { channels, forwardTo } from './channels';
import { conversationData } from './conversations';
import { callChannel, shutdown } from './data_init';
import { cleanData } from './data_utils';
import { createOrUpdateItem, getAllItems, getItemById, removeItemById } from './items';
import { SettingsKey, SNODE_POOL_ITEM_ID } from './settings_key';
import { Storage } from './storage';

/**
 * Makes the item functions available without `Data`. They are the same functions that `Data`
 * contains, so both ways convert encryption keys alike.
 */
export { createOrUpdateItem, getAllItems, getItemById, removeItemById };

const ATTACHMENT_KEY_BYTES = 32;

/**
 * Kept for the lifetime of the page after the first successful answer.
 */
let creationTimestampMs: number | null = null;

/**
 * The forwarded functions look up `channels` only when they are called, so this object can be
 * built before `initData` has run. They do not pass their arguments through `cleanData`, so an
 * operation that may receive booleans needs a method of its own, as the ones below have. If two of
 * the spread objects had a member of the same name, the later one would win.
 */
export const Data = {
  ...forwardTo(
    'close',
    'removeDB',
    'getPasswordHash',
    'removeAll',

    'getGuardNodes',
    'updateGuardNodes',
    'getSwarmNodesForPubkey',
    'updateSwarmNodesForPubkey',
    'clearOutAllSnodesNotInPool',

    'fetchConvoMemoryDetails',
    'getPubkeysInPublicConversation',
    'removeAllConversations',

    'generateSnippetsForMessages',
    'cleanSeenMessages',
    'cleanLastHashes',
    'clearLastHashesForConvoId',
    'emptySeenMessageHashesForConversation',
    'getLastHashBySnode',
    'getSeenMessagesByHashList',

    'removeMessage',
    'removeMessagesByIds',
    'removeAllMessagesInConversationSentBefore',
    'cleanUpExpirationTimerUpdateHistory',
    'getMessageById',
    'getMessageByServerId',
    'getMessagesById',
    'getMessagesBySentAt',
    'getMessagesBySenderAndSentAt',
    'getMessagesByConvoIdAndSentAt',
    'getMessagesByConversation',
    'getLastMessagesByConversation',
    'getUnreadByConversation',
    'getUnreadDisappearingByConversation',
    'getExpiredMessages',
    'getNextExpiringMessage',
    'getOutgoingWithoutExpiresAt',
    'getOutgoingNeitherSentNorFailed',
    'getMessagesWithUnqueuedFiles',
    'getAllMessagesWithAttachmentsInConversationSentBefore',
    'findAllMessageFromSendersInConversation',
    'findAllMessageHashesInConversation',
    'findAllMessageHashesInConversationMatchingAuthor',
    'fetchAllGroupUpdateFailedMessage',

    'getMessageIdsFromServerIds',
    'getNewestMessageTimeByType',
    'getOldestMessageIdInConversation',
    'getFirstUnreadMessageIdInConversation',
    'getFirstUnreadMessageWithMention',
    'hasConversationOutgoingMessage',
    'getMessageCount',
    'getMessageCountByType',
    'getUnreadCountByConversation',
    'markAllAsReadByConversationNoExpiration',
    'getCallLogEntries',

    'getNextAttachmentDownloadJobs',
    'saveAttachmentDownloadJob',
    'resetAttachmentDownloadPending',
    'removeAttachmentDownloadJob',
    'removeAllAttachmentDownloadJobs',
  ),
  createOrUpdateItem,
  getItemById,
  getAllItems,
  removeItemById,
  ...conversationData,
  ...messageChanges,

  /** Waits for running operations, then closes the database. */
  async shutdown(): Promise<void> {
    // Calls the imported function, not this method. From here on new operations are rejected,
    // while those already sent can still finish before the database closes.
    await shutdown();
    // Still accepted after `shutdown`, because `close` is one of the ending operations.
    await channels.close();
  },

  async getDBCreationTimestampMs(): Promise<number | null> {
    // Asks the main process only while no time is known. A null answer is not remembered, so the
    // next call asks again.
    creationTimestampMs ||= await channels.getDBCreationTimestampMs();
    return creationTimestampMs;
  },

  /**
   * Creates the key for attachment files. Never replaces an existing one, or all files would become
   * unreadable.
   */
  async generateAttachmentKeyIfEmpty(): Promise<void> {
    const id = SettingsKey.localAttachmentEncryptionKey;
    // Asks the database itself, so a key that this page has not loaded is still found and kept.
    if ((await getItemById(id))?.value) return;
    // Goes through `Storage` and not directly to the database, so that `Storage.get` returns the
    // new key as well.
    await Storage.put(id, toHex(crypto.getRandomValues(new Uint8Array(ATTACHMENT_KEY_BYTES))));
  },

  // The pool is stored as JSON text in a single item. Returns null if there is none, and rejects
  // if the text is not valid JSON. `Node` is only what the caller claims: the parsed entries are
  // not checked against it.
  async getSnodePoolFromDb<Node>(): Promise<Node[] | null> {
    const text = (await getItemById(SNODE_POOL_ITEM_ID))?.value;
    return text ? JSON.parse(text as string) : null;
  },

  // Expects text that is already JSON, since `getSnodePoolFromDb` parses it without further
  // conversion. Replaces the whole pool.
  async updateSnodePoolOnDb(poolAsJson: string): Promise<void> {
    await Storage.put(SNODE_POOL_ITEM_ID, poolAsJson);
  },

  // Returns each message once, at the position of its first match. The limit applies before
  // duplicates are dropped, so the result can be shorter than `limit` even if more messages match.
  async searchMessages(
    query: string,
    limit: number,
  ): Promise<Array<MessageAttributes & { snippet: null }>> {
    const ids = new Set<string>();
    const found = await channels.searchMessages(query, limit);
    // `add` returns the set, which is truthy, so the filter keeps an id the first time and drops
    // it later: a, b, a becomes a, b.
    return found.filter(({ id }) => !ids.has(id) && ids.add(id)) as never;
  },

  getMessagesWithVisualMediaAttachments: async (conversationId: string, limit: number) =>
    asAttributes(await channels.getMessagesWithVisualMediaAttachments(conversationId, limit)),
  getMessagesWithFileAttachments: async (conversationId: string, limit: number) =>
    asAttributes(await channels.getMessagesWithFileAttachments(conversationId, limit)),

  /** Returns those of the given community messages that are not stored yet. */
  async filterAlreadyFetchedOpengroupMessage<
    Entry extends { sender: string; serverTimestamp: number },
  >(entries: Entry[]): Promise<Entry[]> {
    // A null answer becomes an empty list, so callers can loop over the result without a check.
    return ((await channels.filterAlreadyFetchedOpengroupMessage(entries)) ?? []) as Entry[];
  },

  // Cleans the passed list and its entries in place, so the caller's own objects change.
  async saveSeenMessageHashes(hashes: SeenMessageHash[]): Promise<void> {
    await channels.saveSeenMessageHashes(cleanData(hashes));
  },

  // Changes the passed object, because `cleanData` works in place.
  async updateLastHash(lastHash: LastHash): Promise<void> {
    await channels.updateLastHash(cleanData(lastHash));
  },

  async setAttachmentDownloadJobPending(id: string, isPending: boolean): Promise<void> {
    // Arguments reach the database as they are, so the boolean is converted here: true becomes 1
    // and false becomes 0.
    await channels.setAttachmentDownloadJobPending(id, isPending ? 1 : 0);
  },

  /** Deletes attachment files that no message and no conversation uses. */
  async cleanupOrphanedAttachments(): Promise<void> {
    // Not a database job, so `shutdown` does not wait for it. Rejects if the main process takes
    // longer than the time limit.
    await callChannel('cleanup-orphaned-attachments');
  },

  /** Deletes all data of the account on this computer: database, settings, files and logs. */
  async eraseUserData(): Promise<void> {
    // Has to work after the database was closed and removed. `callChannel` allows that, because it
    // does not check whether the page is shutting down.
    await callChannel('erase-user-data');
  },
};

/**
 * Changes only the type. The array and its messages are returned as they came, so a flag that
 * arrives as 1 is still 1.
 */
function asAttributes(messages: StoredMessage[]): MessageAttributes[] {
  return messages as MessageAttributes[];
}
