/**
 * The database operations that a page may call in the main process. The main process refuses all other
 * names.
 */
import type { AttachmentDownloadJob, AttachmentType } from './attachment_records';
import type { OpenGroupV2Room } from './community_records';
import type { MessageAttributes, TimerSetting } from './message_records';

/** A stored message. The database stores the record as JSON, and copies the fields for queries to columns. */
export type StoredMessage = MessageAttributes;
export type StoredAttachment = AttachmentType;

/** The changed fields of a message. Those that are null or undefined are removed. */
export type MessageChange = Pick<StoredMessage, 'id'> & {
  /**
   * Null is allowed in addition to the type of each field. The intersection with `Pick` keeps `id`
   * required and not null, so a change names its message.
   */
  [Field in keyof StoredMessage]?: StoredMessage[Field] | null;
};

/** The stored attributes of a conversation. Each has its own column. */
export interface StoredConversation {
  id: string;
  type: string;
  active_at?: number;
  members?: string[];
  groupAdmins?: string[];
  left?: boolean;
  expirationMode?: string;
  expireTimer?: number;
  /**
   * May come back as a number, so test whether it is truthy instead of comparing it with `true`.
   */
  isExpired03Group?: boolean | number;
  /**
   * Null and undefined are both possible here and in the other nullable fields, so treat the two
   * alike when you check for a missing value.
   */
  lastMessage?: string | null;
  lastMessageStatus?: string;
  lastMessageInteractionType?: string | null;
  lastMessageInteractionStatus?: string | null;
  lastJoinedTimestamp?: number;
  avatarPointer?: string | null;
  nickname?: string | null;
  profileKey?: string | null;
  triggerNotificationsFor?: string;
  profileUpdatedSeconds?: number;
  isTrustedForAttachmentDownload?: boolean;
  isApproved?: boolean;
  didApproveMe?: boolean;
  avatarInProfile?: string | null;
  fallbackAvatarInProfile?: string | null;
  displayNameInProfile?: string | null;
  conversationIdOrigin?: string;
  markedAsUnread?: boolean;
  blocksTolvanMsgReqsTimestamp?: number;
  priority?: number;
  /** The next two fields are not stored. They are computed from the messages on each read. */
  mentionedUs?: boolean;
  unreadCount?: number;
}

/**
 * The values that are computed from the messages of a conversation. `saveConversation` returns
 * them together with the write, so that the caller needs no second read, and
 * `fetchConvoMemoryDetails` returns them without a write.
 */
export interface ConversationMemoryDetails {
  mentionedUs: boolean;
  unreadCount: number;
  lastReadTimestampMessage: number | null;
}

export interface StoredItem {
  id: string;
  /**
   * The type depends on the item, so the caller must check or cast the value after reading it.
   */
  value: unknown;
}

/**
 * A part of a conversation as `getMessagesByConversation` returns it, with the ids that tell where
 * this part lies in the whole.
 */
export interface MessageWindow {
  messages: StoredMessage[];
  /**
   * Kept apart from `messages`, so that a quoted message is not mistaken for one of the window.
   * The option `returnQuotes` asks for them.
   */
  quotedMessages: StoredMessage[];
  firstUnreadMessageId: string | null;
  mostRecentMessageId: string | null;
  oldestMessageId: string | null;
}

/**
 * `getCallLogEntries` takes no conversation, so each entry carries the id of its own.
 */
export interface CallLogEntry {
  id: string;
  conversationId: string;
  type: string;
  media: string | null;
  at: number;
}

/**
 * The last hash is kept per conversation, node and namespace. `getLastHashBySnode` needs all three
 * to find it again, so a hash from one node says nothing about another.
 */
export interface LastHash {
  convoId: string;
  snode: string;
  hash: string;
  expiresAt: number;
  namespace: number;
}

/**
 * `getSeenMessagesByHashList` looks up by hash alone. The conversation is stored so that
 * `emptySeenMessageHashesForConversation` can find the hashes that belong to it.
 */
export interface SeenMessageHash {
  hash: string;
  expiresAt: number;
  conversationId: string;
}

/**
 * Identifies a dump without its data. Operations that return only this spare the caller the
 * transfer of the bytes.
 */
export interface ConfigDumpKey {
  publicKey: string;
  variant: string;
}

export interface ConfigDumpRow extends ConfigDumpKey {
  /**
   * The type allows null even in the result of `getAllDumpsWithData`, so the compiler asks for a
   * check there, too.
   */
  data: Uint8Array | null;
}

/**
 * A message that could not be read, kept with its raw data for a later attempt. The placeholder id
 * links it to a message in the conversation.
 */
export interface UnsupportedMessageRow {
  id: number;
  /**
   * The two kinds take different ways to a new attempt:
   * `markNewerFormatUnsupportedMessagesAttempted` handles the first in one call, while the second
   * is read page by page.
   */
  kind: 'newerFormat' | 'unknownType';
  swarm_public_key: string;
  namespace: number;
  hash: string;
  /**
   * Sender and sent time can be null, but `removeUnsupportedMessagesBySenderAndSentTimestamp`
   * requires both. Rows that lack one have to be removed by id or by placeholder.
   */
  sender: string | null;
  sent_timestamp_ms: number | null;
  server_timestamp_ms: number;
  server_expiry_ms: number | null;
  data: Uint8Array;
  placeholder_message_id: string | null;
  expires_at_ms: number | null;
  received_at_ms: number;
  /**
   * Compared with the current version, this tells whether a row still waits for an attempt by this
   * version.
   */
  last_attempt_version: string;
}

/**
 * The id can be left out or null, because a new row has none yet. The other fields stay required,
 * so unknown values must be passed as null.
 */
export type NewUnsupportedMessage = Omit<UnsupportedMessageRow, 'id'> & { id?: number | null };

interface GroupMessagesByHash {
  groupPk: string;
  messageHashes: string[];
}

/**
 * A dump is identified by its variant and public key together. `saveConfigDump` takes both from
 * the row itself.
 */
interface ConfigDumpOperations {
  getByVariantAndPubkey(variant: string, publicKey: string): ConfigDumpRow[];
  saveConfigDump(dump: ConfigDumpRow): void;
  getAllDumpsWithData(): ConfigDumpRow[];
  getAllDumpsWithoutData(): ConfigDumpKey[];
  getAllDumpsWithoutDataFor(publicKey: string): ConfigDumpKey[];
  /**
   * Takes no variant, unlike `getByVariantAndPubkey`, so the public key alone selects what is
   * deleted.
   */
  deleteDumpFor(publicKey: string): void;
}

/**
 * Follows an unreadable message from its insertion through new attempts to its removal. Depending
 * on what the caller knows, a row is addressed by hash, by id, by placeholder or by sender and
 * sent time.
 */
interface UnsupportedMessageOperations {
  /** Returns true if a row was added. */
  insertUnsupportedMessage(message: NewUnsupportedMessage): boolean;
  /**
   * Finds the row by its hash, since `insertUnsupportedMessage` returns a boolean and not the new
   * id.
   */
  setUnsupportedMessagePlaceholder(hash: string, placeholderMessageId: string | null): void;
  /**
   * For the size limit, a row with 1,000 bytes of data counts as 1,256, because of the overhead
   * defined in `unsupported_messages.ts`.
   */
  enforceUnsupportedMessageLimits(nowMs: number): void;
  /** Returns the number of changed rows. */
  markNewerFormatUnsupportedMessagesAttempted(currentVersion: string): number;
  /**
   * Reads page by page: pass the id of the last row received as `afterId` to get the next ones.
   * Unlike an offset, this skips nothing when rows of the previous page have been removed in the
   * meantime.
   */
  getUnknownTypeUnsupportedMessagesToReprocess(
    currentVersion: string,
    afterId: number,
    limit: number,
  ): UnsupportedMessageRow[];
  setUnsupportedMessageAttemptVersion(id: number, version: string): void;
  removeUnsupportedMessageById(id: number): void;
  /**
   * Expects the ids of the placeholder messages, not those of the rows.
   */
  removeUnsupportedMessagesByPlaceholderIds(messageIds: string[]): void;
  removeUnsupportedMessagesBySenderAndSentTimestamp(sender: string, sentAtMs: number): void;
  setUnsupportedMessageExpiry(hash: string, expiresAtMs: number | null): void;
}

/**
 * Operations run one after the other, in the order in which they are called. Those "in portions" are the
 * exception: others can run in between, so await them before you rely on their result.
 */
export interface SqlOperations extends ConfigDumpOperations, UnsupportedMessageOperations {
  close(): void;
  removeDB(): void;
  getPasswordHash(): string | null;
  getDBCreationTimestampMs(): number | null;

  createOrUpdateItem(item: StoredItem): void;
  /**
   * Returns the whole item and not just its value, so a missing item differs from one whose value
   * is null.
   */
  getItemById(id: string): StoredItem | null;
  getAllItems(): StoredItem[];
  removeItemById(id: string): void;

  getGuardNodes(): Array<{ ed25519PubKey: string }>;
  /**
   * Takes plain keys, whereas `getGuardNodes` returns objects, so a result cannot be passed back
   * unchanged.
   */
  updateGuardNodes(ed25519Keys: string[]): void;
  getSwarmNodesForPubkey(pubkey: string): string[];
  updateSwarmNodesForPubkey(pubkey: string, ed25519Keys: string[]): void;
  /**
   * The argument lists the nodes to keep, not those to delete.
   */
  clearOutAllSnodesNotInPool(poolEd25519Keys: string[]): void;

  saveConversation(conversation: StoredConversation): ConversationMemoryDetails;
  fetchConvoMemoryDetails(conversationId: string): ConversationMemoryDetails;
  getConversationById(id: string): StoredConversation | null;
  getAllConversations(): StoredConversation[];
  removeConversation(idOrIds: string | string[]): void;
  removeAllConversations(): void;
  getPubkeysInPublicConversation(conversationId: string): string[];

  getV2OpenGroupRoom(conversationId: string): OpenGroupV2Room | null;
  getAllV2OpenGroupRooms(): OpenGroupV2Room[];
  /** Stores all rooms, or none if one of them cannot be stored. */
  saveV2OpenGroupRooms(rooms: OpenGroupV2Room[]): void;
  removeV2OpenGroupRoom(conversationId: string): void;

  /**
   * The search leaves `snippet` null. Call `generateSnippetsForMessages` with the same query for
   * the messages that need one, and look up the texts by message id.
   */
  searchMessages(query: string, limit: number): Array<StoredMessage & { snippet: null }>;
  generateSnippetsForMessages(query: string, messageIds: string[]): Record<string, string>;

  /** Deletes the hashes of messages that expired before `nowMs`. */
  cleanSeenMessages(nowMs: number): void;
  cleanLastHashes(nowMs: number): void;
  /**
   * Deletes the stored hashes of the last messages fetched for a conversation: of one namespace, or of all if
   * `namespace` is left out.
   */
  clearLastHashesForConvoId(conversationId: string, namespace?: number): void;
  updateLastHash(lastHash: LastHash): void;
  getLastHashBySnode(conversationId: string, snode: string, namespace: number): string | null;
  saveSeenMessageHashes(hashes: SeenMessageHash[]): void;
  /**
   * Returns those of the given hashes that are stored already. The caller can treat the others as
   * new.
   */
  getSeenMessagesByHashList(hashes: string[]): string[];
  emptySeenMessageHashesForConversation(conversationId: string): void;

  saveMessage(message: StoredMessage): string;
  saveMessages(messages: StoredMessage[]): string[];
  /** Merges the changes into the stored messages and returns the merged messages. Skips missing ones. */
  updateMessages(changes: MessageChange[]): StoredMessage[];
  /**
   * For many messages, prefer `removeMessagesByIds`. It leaves room for other work, but other
   * operations can then see a state in which only some are gone.
   */
  removeMessage(id: string): void;
  /** Deletes the messages in portions, so that the main process can do other work in between. */
  removeMessagesByIds(ids: string[]): void;
  /** Hides the messages at once, and erases them and their files in the background. */
  removeAllMessagesInConversation(conversationId: string): void;
  /**
   * Removes the messages in portions, and returns their ids. With `keepsUnsent`, keeps messages that are
   * still being sent.
   */
  removeAllMessagesInConversationSentBefore(what: {
    /**
     * In seconds, unlike the parameters ending in `Ms`: for the time 1,700,000,000,000 ms, pass
     * 1,700,000,000.
     */
    deleteBeforeSeconds: number;
    conversationId: string;
    keepsUnsent?: boolean;
  }): string[];
  cleanUpExpirationTimerUpdateHistory(
    conversationId: string,
    isPrivate: boolean,
    current?: TimerSetting & { source?: string },
  ): string[];

  getMessageById(id: string): StoredMessage | null;
  /**
   * Match the results by their own `id` and not by position in the list.
   */
  getMessagesById(ids: string[]): StoredMessage[];
  getMessageByServerId(conversationId: string, serverId: number): StoredMessage | null;
  /**
   * The order of the arguments is the reverse of that in `getMessageByServerId`: here the server
   * ids come first.
   */
  getMessageIdsFromServerIds(serverIds: Array<string | number>, conversationId: string): string[];
  /**
   * Returns a list, because a sent time does not identify a message: two senders can use the same
   * one.
   */
  getMessagesBySentAt(sentAt: number): StoredMessage[];
  getMessagesBySenderAndSentAt(what: Array<{ source: string; timestamp: number }>): StoredMessage[];
  getMessagesByConvoIdAndSentAt(what: Array<{ convoId: string; sentAt: number }>): StoredMessage[];
  getAllMessagesWithAttachmentsInConversationSentBefore(what: {
    deleteAttachBeforeSeconds: number;
    conversationId: string;
  }): StoredMessage[];
  findAllMessageFromSendersInConversation(what: {
    groupPk: string;
    toRemove: string[];
    signatureTimestamp: number;
  }): StoredMessage[];
  findAllMessageHashesInConversation(what: GroupMessagesByHash): StoredMessage[];
  /**
   * Also requires the author to match, so the hash of somebody else's message finds nothing.
   */
  findAllMessageHashesInConversationMatchingAuthor(
    what: GroupMessagesByHash & { author: string },
  ): StoredMessage[];
  fetchAllGroupUpdateFailedMessage(groupPk: string): StoredMessage[];
  /**
   * Sender and server time together identify a message here. The type parameter keeps the caller's
   * own type, so further fields of the entries remain available in the result.
   */
  filterAlreadyFetchedOpengroupMessage<Entry extends { sender: string; serverTimestamp: number }>(
    entries: Entry[],
  ): Entry[];

  getMessageCount(): number;
  getMessageCountByType(conversationId: string, type: string): number;
  hasConversationOutgoingMessage(conversationId: string): boolean;

  getUnreadByConversation(conversationId: string, sentBeforeTimestamp: number): StoredMessage[];
  getUnreadDisappearingByConversation(
    conversationId: string,
    sentBeforeTimestamp: number,
  ): StoredMessage[];
  /**
   * Marks all messages as read, in batches. With `returnMessagesUpdated`, returns the sent times of the
   * messages that were unread.
   */
  markAllAsReadByConversationNoExpiration(
    conversationId: string,
    returnMessagesUpdated: boolean,
  ): number[];
  getUnreadCountByConversation(conversationId: string): number;
  /**
   * Undefined stands for no result here, but `getOldestMessageIdInConversation` uses null. A
   * strict comparison with one of them misses the other.
   */
  getFirstUnreadMessageIdInConversation(conversationId: string): string | undefined;
  getFirstUnreadMessageWithMention(conversationId: string): string | undefined;

  /**
   * `messageId` accepts null as well as undefined, so a caller without a certain message can pass
   * its empty value on.
   */
  getMessagesByConversation(
    conversationId: string,
    options?: { messageId?: string | null; returnQuotes?: boolean },
  ): MessageWindow;
  getLastMessagesByConversation(what: {
    conversationId: string;
    limit: number;
    skipMarkedAsDeleted?: boolean;
  }): StoredMessage[];
  getNewestMessageTimeByType(conversationId: string, type: string): number;
  getOldestMessageIdInConversation(conversationId: string): string | null;
  getMessagesWithVisualMediaAttachments(conversationId: string, limit: number): StoredMessage[];
  getMessagesWithFileAttachments(conversationId: string, limit: number): StoredMessage[];
  getCallLogEntries(limit?: number): CallLogEntry[];

  getExpiredMessages(nowMs: number): StoredMessage[];
  /**
   * Returns a list despite the singular name, so check for an empty list and not for null.
   */
  getNextExpiringMessage(): StoredMessage[];
  getOutgoingWithoutExpiresAt(): StoredMessage[];
  getOutgoingNeitherSentNorFailed(sinceMs: number): StoredMessage[];

  getMessagesWithUnqueuedFiles(newest: number): StoredMessage[];
  /**
   * A job is saved, fetched here, marked through `setAttachmentDownloadJobPending` and finally
   * removed. `resetAttachmentDownloadPending` takes no id, since it concerns the marks of all
   * jobs.
   */
  getNextAttachmentDownloadJobs(limit: number): AttachmentDownloadJob[];
  saveAttachmentDownloadJob(job: AttachmentDownloadJob): void;
  setAttachmentDownloadJobPending(id: string, pending: number): void;
  resetAttachmentDownloadPending(): void;
  removeAttachmentDownloadJob(id: string): void;
  removeAllAttachmentDownloadJobs(): void;

  removeAll(): void;
}

/**
 * Includes the names from both extended interfaces, so an operation added to any of the three also
 * needs an entry in `SQL_OPERATIONS`.
 */
export type SqlOperationName = keyof SqlOperations;

/** The number of arguments of each operation. Further arguments from a page are ignored. */
export const SQL_OPERATIONS: {
  /**
   * Makes a missing entry or a wrong count a compile error. Optional parameters count, too:
   * `clearLastHashesForConvoId` has one required and one optional parameter and must be 2. A
   * smaller number would drop the namespace and so clear the hashes of all namespaces.
   */
  readonly [Name in SqlOperationName]: LongestLength<Parameters<SqlOperations[Name]>>;
} = {
  close: 0,
  removeDB: 0,
  getPasswordHash: 0,
  getDBCreationTimestampMs: 0,
  createOrUpdateItem: 1,
  getItemById: 1,
  getAllItems: 0,
  removeItemById: 1,
  getGuardNodes: 0,
  updateGuardNodes: 1,
  getSwarmNodesForPubkey: 1,
  updateSwarmNodesForPubkey: 2,
  clearOutAllSnodesNotInPool: 1,
  saveConversation: 1,
  fetchConvoMemoryDetails: 1,
  getConversationById: 1,
  getAllConversations: 0,
  removeConversation: 1,
  removeAllConversations: 0,
  getPubkeysInPublicConversation: 1,
  getV2OpenGroupRoom: 1,
  getAllV2OpenGroupRooms: 0,
  saveV2OpenGroupRooms: 1,
  removeV2OpenGroupRoom: 1,
  searchMessages: 2,
  generateSnippetsForMessages: 2,
  cleanSeenMessages: 1,
  cleanLastHashes: 1,
  clearLastHashesForConvoId: 2,
  updateLastHash: 1,
  getLastHashBySnode: 3,
  saveSeenMessageHashes: 1,
  getSeenMessagesByHashList: 1,
  emptySeenMessageHashesForConversation: 1,
  saveMessage: 1,
  saveMessages: 1,
  updateMessages: 1,
  removeMessage: 1,
  removeMessagesByIds: 1,
  removeAllMessagesInConversation: 1,
  removeAllMessagesInConversationSentBefore: 1,
  cleanUpExpirationTimerUpdateHistory: 3,
  getMessageById: 1,
  getMessagesById: 1,
  getMessageByServerId: 2,
  getMessageIdsFromServerIds: 2,
  getMessagesBySentAt: 1,
  getMessagesBySenderAndSentAt: 1,
  getMessagesByConvoIdAndSentAt: 1,
  getAllMessagesWithAttachmentsInConversationSentBefore: 1,
  findAllMessageFromSendersInConversation: 1,
  findAllMessageHashesInConversation: 1,
  findAllMessageHashesInConversationMatchingAuthor: 1,
  fetchAllGroupUpdateFailedMessage: 1,
  filterAlreadyFetchedOpengroupMessage: 1,
  getMessageCount: 0,
  getMessageCountByType: 2,
  hasConversationOutgoingMessage: 1,
  getUnreadByConversation: 2,
  getUnreadDisappearingByConversation: 2,
  markAllAsReadByConversationNoExpiration: 2,
  getUnreadCountByConversation: 1,
  getFirstUnreadMessageIdInConversation: 1,
  getFirstUnreadMessageWithMention: 1,
  getMessagesByConversation: 2,
  getLastMessagesByConversation: 1,
  getNewestMessageTimeByType: 2,
  getOldestMessageIdInConversation: 1,
  getMessagesWithVisualMediaAttachments: 2,
  getMessagesWithFileAttachments: 2,
  getCallLogEntries: 1,
  getExpiredMessages: 1,
  getNextExpiringMessage: 0,
  getOutgoingWithoutExpiresAt: 0,
  getOutgoingNeitherSentNorFailed: 1,
  getMessagesWithUnqueuedFiles: 1,
  getNextAttachmentDownloadJobs: 1,
  saveAttachmentDownloadJob: 1,
  setAttachmentDownloadJobPending: 2,
  resetAttachmentDownloadPending: 0,
  removeAttachmentDownloadJob: 1,
  removeAllAttachmentDownloadJobs: 0,
  removeAll: 0,
  getByVariantAndPubkey: 2,
  saveConfigDump: 1,
  getAllDumpsWithData: 0,
  getAllDumpsWithoutData: 0,
  getAllDumpsWithoutDataFor: 1,
  deleteDumpFor: 1,
  insertUnsupportedMessage: 1,
  setUnsupportedMessagePlaceholder: 2,
  enforceUnsupportedMessageLimits: 1,
  markNewerFormatUnsupportedMessagesAttempted: 1,
  getUnknownTypeUnsupportedMessagesToReprocess: 3,
  setUnsupportedMessageAttemptVersion: 2,
  removeUnsupportedMessageById: 1,
  removeUnsupportedMessagesByPlaceholderIds: 1,
  removeUnsupportedMessagesBySenderAndSentTimestamp: 2,
  setUnsupportedMessageExpiry: 2,
};

/**
 * Without `Required`, the length of a list with an optional parameter would be a union. For
 * `cleanUpExpirationTimerUpdateHistory` it would be `2 | 3`, and the compiler would accept a count
 * that cuts off `current`.
 */
type LongestLength<Arguments extends unknown[]> = Required<Arguments>['length'];

/**
 * Guards calls whose name comes from a page. `Object.hasOwn` ignores inherited properties, whereas
 * the operator `in` would also accept names such as `toString`.
 */
export function isSqlOperationName(name: unknown): name is SqlOperationName {
  return typeof name === 'string' && Object.hasOwn(SQL_OPERATIONS, name);
}
