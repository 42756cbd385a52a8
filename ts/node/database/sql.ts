/** All database operations by name. Pages can only call those in `SqlOperations`. */
import type { MayWait } from '../../../runtime/channel/contract';
import type { SqlOperationName, SqlOperations } from '../../shared/sql_operations';
import { deleteAll } from '../attachments/clean_up_orphans';
import * as downloads from './calls/attachment_downloads';
import { getCallLogEntries } from './calls/call_log';
import * as rooms from './calls/community_rooms';
import { configDumpData } from './calls/config_dumps';
import * as conversations from './calls/conversations';
import * as counts from './calls/count_messages';
import { removeAllMessagesInConversation } from './calls/erase_conversation';
import * as expiry from './calls/expiry';
import * as find from './calls/find_messages';
import * as items from './calls/items';
import { removeKnownAttachments } from './calls/known_attachments';
import * as hashes from './calls/message_hashes';
import * as readState from './calls/read_state';
import { removeAll } from './calls/remove_all';
import * as remove from './calls/remove_messages';
import { saveMessage, saveMessages, updateMessages } from './calls/save_messages';
import { generateSnippetsForMessages, searchMessages } from './calls/search';
import * as serviceNodes from './calls/service_nodes';
import * as timeline from './calls/timeline';
import { unsupportedMessageData } from './calls/unsupported_messages';
import { getDBCreationTimestampMs } from './database_files';
import * as lifecycle from './lifecycle';

/**
 * Ties each name in `SqlOperations` to a function with the parameters and result declared there,
 * so a name without a function does not compile. The result is wrapped in `MayWait`, and
 * `callSqlOperation` awaits what it gets. A function may have more parameters than declared if the
 * additional ones are optional, because TypeScript accepts it here anyway. `createOrUpdateItem` is
 * such a case: it also takes a database. The type hides that parameter but doesn't stop a value at
 * run time, so the channel cuts the arguments to the number in `SQL_OPERATIONS`.
 */
type OperationsForPages = {
  [Name in SqlOperationName]: (
    ...args: Parameters<SqlOperations[Name]>
  ) => MayWait<ReturnType<SqlOperations[Name]>>;
};

/**
 * A new operation for pages needs its declaration in `SqlOperations` and its function here. The
 * annotation reports missing names, and also unknown ones that are written out. It does not report
 * unknown names that come in through the two spreads at the end. Those spreads come last, so their
 * functions would replace entries of the same name above. The channel takes a function out of the
 * object and calls it on its own, so no entry may rely on `this`. Order matters for some calls:
 * `removeDB` is refused while the database is open, so `close` has to come first.
 */
const forPages: OperationsForPages = {
  close: lifecycle.close,
  removeDB: lifecycle.removeDB,
  getPasswordHash: lifecycle.getPasswordHash,
  getDBCreationTimestampMs,

  createOrUpdateItem: items.createOrUpdateItem,
  getItemById: items.getItemById,
  getAllItems: items.getAllItems,
  removeItemById: items.removeItemById,

  getGuardNodes: serviceNodes.getGuardNodes,
  updateGuardNodes: serviceNodes.updateGuardNodes,
  getSwarmNodesForPubkey: serviceNodes.getSwarmNodesForPubkey,
  updateSwarmNodesForPubkey: serviceNodes.updateSwarmNodesForPubkey,
  clearOutAllSnodesNotInPool: serviceNodes.clearOutAllSnodesNotInPool,

  saveConversation: conversations.saveConversation,
  fetchConvoMemoryDetails: readState.fetchConvoMemoryDetails,
  getConversationById: conversations.getConversationById,
  getAllConversations: conversations.getAllConversations,
  removeConversation: conversations.removeConversation,
  removeAllConversations: conversations.removeAllConversations,
  getPubkeysInPublicConversation: conversations.getPubkeysInPublicConversation,

  getV2OpenGroupRoom: rooms.getV2OpenGroupRoom,
  getAllV2OpenGroupRooms: rooms.getAllV2OpenGroupRooms,
  saveV2OpenGroupRooms: rooms.saveV2OpenGroupRooms,
  removeV2OpenGroupRoom: rooms.removeV2OpenGroupRoom,

  searchMessages,
  generateSnippetsForMessages,

  cleanSeenMessages: hashes.cleanSeenMessages,
  cleanLastHashes: hashes.cleanLastHashes,
  clearLastHashesForConvoId: hashes.clearLastHashesForConvoId,
  updateLastHash: hashes.updateLastHash,
  getLastHashBySnode: hashes.getLastHashBySnode,
  saveSeenMessageHashes: hashes.saveSeenMessageHashes,
  getSeenMessagesByHashList: hashes.getSeenMessagesByHashList,
  emptySeenMessageHashesForConversation: hashes.emptySeenMessageHashesForConversation,

  saveMessage,
  saveMessages,
  updateMessages,
  removeMessage: remove.removeMessage,
  removeMessagesByIds: remove.removeMessagesByIds,
  removeAllMessagesInConversation,
  removeAllMessagesInConversationSentBefore: remove.removeAllMessagesInConversationSentBefore,
  cleanUpExpirationTimerUpdateHistory: remove.cleanUpExpirationTimerUpdateHistory,

  getMessageById: find.getMessageById,
  getMessagesById: find.getMessagesById,
  getMessageByServerId: find.getMessageByServerId,
  getMessageIdsFromServerIds: find.getMessageIdsFromServerIds,
  getMessagesBySentAt: find.getMessagesBySentAt,
  getMessagesBySenderAndSentAt: find.getMessagesBySenderAndSentAt,
  getMessagesByConvoIdAndSentAt: find.getMessagesByConvoIdAndSentAt,
  getAllMessagesWithAttachmentsInConversationSentBefore:
    find.getAllMessagesWithAttachmentsInConversationSentBefore,
  findAllMessageFromSendersInConversation: find.findAllMessageFromSendersInConversation,
  findAllMessageHashesInConversation: find.findAllMessageHashesInConversation,
  findAllMessageHashesInConversationMatchingAuthor:
    find.findAllMessageHashesInConversationMatchingAuthor,
  fetchAllGroupUpdateFailedMessage: find.fetchAllGroupUpdateFailedMessage,
  filterAlreadyFetchedOpengroupMessage: find.filterAlreadyFetchedOpengroupMessage,

  getMessageCount: counts.getMessageCount,
  getMessageCountByType: counts.getMessageCountByType,
  hasConversationOutgoingMessage: counts.hasConversationOutgoingMessage,

  getUnreadByConversation: readState.getUnreadByConversation,
  getUnreadDisappearingByConversation: readState.getUnreadDisappearingByConversation,
  markAllAsReadByConversationNoExpiration: readState.markAllAsReadByConversationNoExpiration,
  getUnreadCountByConversation: readState.getUnreadCountByConversation,
  getFirstUnreadMessageIdInConversation: readState.getFirstUnreadMessageIdInConversation,
  getFirstUnreadMessageWithMention: readState.getFirstUnreadMessageWithMention,

  getMessagesByConversation: timeline.getMessagesByConversation,
  getLastMessagesByConversation: timeline.getLastMessagesByConversation,
  getNewestMessageTimeByType: timeline.getNewestMessageTimeByType,
  getOldestMessageIdInConversation: timeline.getOldestMessageIdInConversation,
  getMessagesWithVisualMediaAttachments: timeline.getMessagesWithVisualMediaAttachments,
  getMessagesWithFileAttachments: timeline.getMessagesWithFileAttachments,
  getCallLogEntries,

  getExpiredMessages: expiry.getExpiredMessages,
  getNextExpiringMessage: expiry.getNextExpiringMessage,
  getOutgoingWithoutExpiresAt: expiry.getOutgoingWithoutExpiresAt,
  getOutgoingNeitherSentNorFailed: find.getOutgoingNeitherSentNorFailed,

  getMessagesWithUnqueuedFiles: find.getMessagesWithUnqueuedFiles,
  getNextAttachmentDownloadJobs: downloads.getNextAttachmentDownloadJobs,
  saveAttachmentDownloadJob: downloads.saveAttachmentDownloadJob,
  setAttachmentDownloadJobPending: downloads.setAttachmentDownloadJobPending,
  resetAttachmentDownloadPending: downloads.resetAttachmentDownloadPending,
  removeAttachmentDownloadJob: downloads.removeAttachmentDownloadJob,
  removeAllAttachmentDownloadJobs: downloads.removeAllAttachmentDownloadJobs,

  removeAll,
  ...configDumpData,
  ...unsupportedMessageData,
};

/**
 * Adds the operations that only the main process may call. Being in this object does not open a
 * function to pages: `callSqlOperation` first asks `isSqlOperationName` and only then looks the
 * name up here. For example, a page that sends `deleteAll` gets an error, although the function
 * exists. To keep it so, don't add such names to `SqlOperations`, and don't replace the check with
 * a lookup in this object, which also finds inherited names such as `toString`. The entries from
 * `forPages` keep their declared types, so callers of `sqlNode` don't see the optional database
 * parameter either.
 */
export const sqlNode = {
  ...forPages,
  initializeSql: lifecycle.initializeSql,
  setSQLPassword: lifecycle.setSQLPassword,
  savePasswordHash: lifecycle.savePasswordHash,
  removePasswordHash: lifecycle.removePasswordHash,
  getIdentityKeyById: items.getIdentityKeyById,
  getConversationCount: conversations.getConversationCount,
  getMessagesCountByConversation: counts.getMessagesCountByConversation,
  getOldestMessageInConversation: timeline.getOldestMessageInConversation,
  removeKnownAttachments,
  deleteAll,
};
