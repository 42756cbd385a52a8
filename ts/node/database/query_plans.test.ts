/** Checks the query plans of all operations in a database with long conversations. */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { SqlOperationName, SqlOperations, StoredMessage } from '../../shared/sql_operations';
import { setLogAtLevel } from '../../util/logger';
import { openTemplateDatabase, type TemplateDatabase } from '../testing/template_database';
import { COSTLY_STEP } from './analyze_query';
import { saveMessages } from './calls/save_messages';
import {
  COMMUNITY,
  FRIEND,
  GROUP,
  makeConversation,
  makeMessage,
  OUR_ID,
  saveOurKeys,
} from './calls/testing';
import { sqlNode } from './sql';

/**
 * Operations that may be slow: they run only at the start or when deleting everything, or read small tables.
 */
const NOT_CHECKED = [
  'close',
  'removeDB',
  'getPasswordHash',
  'getDBCreationTimestampMs',
  'getAllItems',
  'getGuardNodes',
  'updateGuardNodes',
  'getSwarmNodesForPubkey',
  'updateSwarmNodesForPubkey',
  'clearOutAllSnodesNotInPool',
  'getAllConversations',
  'removeAllConversations',
  'getV2OpenGroupRoom',
  'getAllV2OpenGroupRooms',
  'saveV2OpenGroupRooms',
  'removeV2OpenGroupRoom',
  'cleanSeenMessages',
  'cleanLastHashes',
  'getMessageCount',
  'resetAttachmentDownloadPending',
  'removeAllAttachmentDownloadJobs',
  'removeAll',
  'getByVariantAndPubkey',
  'saveConfigDump',
  'getAllDumpsWithData',
  'getAllDumpsWithoutData',
  'getAllDumpsWithoutDataFor',
  'deleteDumpFor',
  'insertUnsupportedMessage',
  'setUnsupportedMessagePlaceholder',
  'enforceUnsupportedMessageLimits',
  'markNewerFormatUnsupportedMessagesAttempted',
  'getUnknownTypeUnsupportedMessagesToReprocess',
  'setUnsupportedMessageAttemptVersion',
  'removeUnsupportedMessageById',
  'removeUnsupportedMessagesByPlaceholderIds',
  'removeUnsupportedMessagesBySenderAndSentTimestamp',
  'setUnsupportedMessageExpiry',
] as const satisfies SqlOperationName[];

/**
 * The `as const` above keeps the literal names, so that exactly those are excluded. With a plain
 * `SqlOperationName[]` nothing would be left, and `ARGUMENTS` could be empty.
 */
type Checked = Exclude<SqlOperationName, (typeof NOT_CHECKED)[number]>;

/**
 * The remainder by 3 spreads the messages evenly, so each of the three conversations gets 2,000.
 */
const messages = Array.from({ length: 6000 }, (_, number) => makeTypicalMessage(number));
/**
 * Message 0 belongs to `FRIEND` and message 1 to `GROUP`. Both are passed to removing operations
 * below, so later lookups may find no row. That does no harm, because the test looks at the plans
 * and not at the results.
 */
const [{ id }, { id: otherId }] = messages;
/**
 * The time lies within the range of `sent_at`, which runs from 0 to 5999.
 */
const ofGroup = { groupPk: GROUP, signatureTimestamp: 5000 };
/**
 * This is the hash of message 1, which `makeTypicalMessage` puts into `GROUP`.
 */
const hashes = { ...ofGroup, messageHashes: ['hash-1'] };

/**
 * The arguments for each checked operation. A new operation must be added here or to `NOT_CHECKED`, or this
 * file does not compile.
 */
const ARGUMENTS: { [Name in Checked]: Parameters<SqlOperations[Name]> } = {
  createOrUpdateItem: [{ id: 'item', value: 1 }],
  getItemById: ['item'],
  removeItemById: ['item'],
  saveConversation: [makeConversation()],
  fetchConvoMemoryDetails: [FRIEND],
  getConversationById: [FRIEND],
  removeConversation: ['other'],
  getPubkeysInPublicConversation: [COMMUNITY],
  searchMessages: ['text', 20],
  generateSnippetsForMessages: ['text', [id]],
  clearLastHashesForConvoId: [FRIEND, 0],
  updateLastHash: [{ convoId: FRIEND, snode: 'node', hash: 'hash', expiresAt: 1, namespace: 0 }],
  getLastHashBySnode: [FRIEND, 'node', 0],
  saveSeenMessageHashes: [[{ hash: 'hash', expiresAt: 1, conversationId: FRIEND }]],
  getSeenMessagesByHashList: [['hash']],
  emptySeenMessageHashesForConversation: [FRIEND],
  saveMessage: [messages[0]],
  saveMessages: [[messages[0]]],
  updateMessages: [[{ id, unread: 0 }]],
  removeMessage: [id],
  removeMessagesByIds: [[otherId]],
  removeAllMessagesInConversation: ['other'],
  removeAllMessagesInConversationSentBefore: [{ conversationId: GROUP, deleteBeforeSeconds: 0 }],
  cleanUpExpirationTimerUpdateHistory: [FRIEND, true],
  getMessageById: [id],
  getMessagesById: [[id]],
  getMessageByServerId: [COMMUNITY, 2],
  getMessageIdsFromServerIds: [[2], COMMUNITY],
  getMessagesBySentAt: [9],
  getMessagesBySenderAndSentAt: [[{ source: FRIEND, timestamp: 9 }]],
  getMessagesByConvoIdAndSentAt: [[{ convoId: FRIEND, sentAt: 9 }]],
  getAllMessagesWithAttachmentsInConversationSentBefore: [
    { conversationId: FRIEND, deleteAttachBeforeSeconds: 1 },
  ],
  findAllMessageFromSendersInConversation: [{ ...ofGroup, toRemove: [FRIEND] }],
  findAllMessageHashesInConversation: [hashes],
  findAllMessageHashesInConversationMatchingAuthor: [{ ...hashes, author: FRIEND }],
  fetchAllGroupUpdateFailedMessage: [GROUP],
  filterAlreadyFetchedOpengroupMessage: [[{ sender: FRIEND, serverTimestamp: 9 }]],
  getMessageCountByType: [FRIEND, 'outgoing'],
  hasConversationOutgoingMessage: [FRIEND],
  getUnreadByConversation: [FRIEND, 5950],
  getUnreadDisappearingByConversation: [FRIEND, 5950],
  markAllAsReadByConversationNoExpiration: [GROUP, true],
  getUnreadCountByConversation: [FRIEND],
  getFirstUnreadMessageIdInConversation: [FRIEND],
  getFirstUnreadMessageWithMention: [FRIEND],
  getMessagesByConversation: [FRIEND, { returnQuotes: true }],
  getLastMessagesByConversation: [{ conversationId: FRIEND, limit: 9, skipMarkedAsDeleted: true }],
  getNewestMessageTimeByType: [FRIEND, 'incoming'],
  getOldestMessageIdInConversation: [FRIEND],
  getMessagesWithVisualMediaAttachments: [FRIEND, 9],
  getMessagesWithFileAttachments: [FRIEND, 9],
  getCallLogEntries: [9],
  getExpiredMessages: [9],
  getNextExpiringMessage: [],
  getOutgoingWithoutExpiresAt: [],
  getOutgoingNeitherSentNorFailed: [5950],
  getMessagesWithUnqueuedFiles: [1000],
  getNextAttachmentDownloadJobs: [9],
  saveAttachmentDownloadJob: [{ id: 'job', pending: 0, timestamp: 1 } as never],
  setAttachmentDownloadJobPending: ['job', 1],
  removeAttachmentDownloadJob: ['job'],
};

/** Scans and sorts that are allowed, because they touch only a few rows even in a long conversation. */
const ACCEPTED: Partial<Record<Checked, RegExp>> = {
  // The index contains only calls, sorted by time.
  getCallLogEntries: /^SCAN messages USING INDEX messages_calls_index/,
  // Sorts only the 1,000 best matches.
  searchMessages: /ORDER BY/,
  // Sorts only messages that were sent in the same millisecond, never a whole conversation.
  getMessagesBySentAt: /ORDER BY/,
  // Sorts only the authors, not all their messages.
  getPubkeysInPublicConversation: /ORDER BY/,
};

/**
 * Only steps that begin with a scan of one of these tables are excused, for every operation. A
 * separate sorting step does not begin with SCAN and still counts, even if it sorts rows of these
 * tables.
 */
const SMALL_TABLES = /^SCAN (openGroupRoomsV2|unsupported_message|conversations|lastHashes)\b/;
/**
 * Must equal the start of the logged plan lines, including the tab. If the format of the log
 * changes, change this too, or no step is found and the test passes without checking anything.
 */
const PLAN_STEP = '[QUERY PLAN]: \t';

/**
 * Shared with the log callback, which keeps adding to this same array. Empty it in place and don't
 * replace it.
 */
const lines: string[] = [];
// Joins the arguments of a log call with spaces, so that each call becomes one text that can be
// compared with `PLAN_STEP`.
setLogAtLevel((_level, ...args) => lines.push(args.join(' ')));
let database: TemplateDatabase;

// The variable is set last, so that the 6,000 messages are saved without it.
beforeAll(async () => {
  database = await openTemplateDatabase();
  saveOurKeys();
  saveMessages(messages);
  vi.stubEnv('FORCE_ANALYZE_ALL_QUERIES', '1');
});
afterAll(() => {
  vi.unstubAllEnvs();
  database.remove();
});

// The engine may choose other plans after ANALYZE, which runs when the application quits.
test.each(['before', 'after'])(
  'no database operation sorts or scans all messages, %s ANALYZE has run',
  async time => {
    // The statistics stay in the database, so the case 'before' has to run first. Both cases share
    // one database, and the second also sees what the operations of the first have changed.
    if (time === 'after') database.db.exec('ANALYZE');
    expect(await findCostlySteps()).toEqual([]);
  },
);

/**
 * Runs the operations one at a time, in the order of `ARGUMENTS`. Running them in parallel would
 * mix their log lines, and a step could be blamed on the wrong operation.
 */
async function findCostlySteps(): Promise<string[]> {
  const found: string[] = [];
  for (const [name, args] of Object.entries(ARGUMENTS)) {
    // Drops the lines of the previous operation, and before the first one those of the
    // preparation.
    lines.length = 0;
    // TypeScript cannot link a name from `Object.entries` to its own argument list, hence the
    // cast. The type of `ARGUMENTS` has already checked each pair. An operation that throws or
    // rejects fails the test.
    await (sqlNode[name as Checked] as (...args: unknown[]) => unknown)(...args);
    const steps = lines
      .filter(line => line.startsWith(PLAN_STEP))
      .map(line => line.slice(PLAN_STEP.length));
    // A step is reported if it looks costly and neither exception covers it. `SMALL_TABLES`
    // applies to all operations, `ACCEPTED` only to the one named. Without an entry there,
    // `?.test` gives undefined, and the step stays in the list.
    const costly = steps.filter(
      step =>
        COSTLY_STEP.test(step) &&
        !SMALL_TABLES.test(step) &&
        !ACCEPTED[name as Checked]?.test(step),
    );
    // The name in front shows in the failure message which operation needs a better query or
    // index.
    found.push(...costly.map(step => `${name}: ${step}`));
  }
  return found;
}

/**
 * Different divisors mix the properties within each conversation. Message 20 goes to `COMMUNITY`
 * (20 % 3 = 2), is outgoing (20 % 4 = 0), expires at 20 (20 % 10 = 0) and has no visual media (20
 * % 7 = 6). Its sender is `05` followed by 20, padded with zeros to 64 digits.
 */
function makeTypicalMessage(number: number): StoredMessage {
  const conversationId = [FRIEND, GROUP, COMMUNITY][number % 3];
  // Only messages 5901 to 5999 are unread, 33 in each conversation, so unread messages are rare as
  // in a long conversation that is mostly read. The 5950 in `ARGUMENTS` falls into this range.
  return makeMessage({
    conversationId,
    source: [FRIEND, OUR_ID, `05${String(number % 50).padStart(64, '0')}`][number % 3],
    type: number % 4 === 0 ? 'outgoing' : 'incoming',
    sent_at: number,
    serverId: conversationId === COMMUNITY ? number : undefined,
    messageHash: `hash-${number}`,
    expires_at: number % 10 === 0 ? number : undefined,
    hasVisualMediaAttachments: number % 7 === 0 ? 1 : 0,
    unread: number > 5900 ? 1 : 0,
    body: `text ${number}`,
  });
}
