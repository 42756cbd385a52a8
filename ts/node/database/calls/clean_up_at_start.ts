/** Deletes old data after the database was opened, before the first request of a page. */
import { LAST_NETWORK_TIME_ITEM } from '../../../shared/last_network_time';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import {
  analyzeQuery,
  CONVERSATIONS_TABLE,
  MESSAGES_TABLE,
  MessageColumns,
  NODES_FOR_PUBKEY_TABLE,
} from '../database_utility';
import { setSecureDelete } from '../search_index';
import { assertGlobalInstance } from '../sql_instance';
import { removeConversation } from './conversations';
import { getMessagesCountByConversation } from './count_messages';
import { createOrUpdateItem, getItemById } from './items';
import { removeMessagesWhere } from './remove_messages';

const OUR_NUMBER_ITEM = 'number_id';
const PRUNE_SETTING_ITEM = 'prune-setting';
const BLOCKED_ITEM = 'blocked';

const MESSAGES_BEFORE_PRUNING = 2000;
const PRUNED_AFTER_MS = 6 * 30 * DURATION.DAYS;
const UNREAD_KEPT_MS = 14 * DURATION.DAYS;

type Params = Record<string, string | number>;

export function cleanUpInvalidConversationIds(): void {
  const query = `DELETE FROM ${CONVERSATIONS_TABLE} WHERE typeof(id) != 'text' OR id = ''`;
  const { changes } = analyzeQuery(assertGlobalInstance(), query, {}).run();
  log.info(`cleanUpInvalidConversationIds removed ${changes} rows`);
}

/**
 * Deletes old messages of large communities. Also deletes people with whom we have no chat and of whom we
 * have no messages, such as former members of communities.
 */
export function cleanUpOldOpengroupsOnStart(nowMs = readLastNetworkTime()): void {
  const ourNumber = getItemById(OUR_NUMBER_ITEM)?.value;
  if (!ourNumber || typeof ourNumber !== 'string') {
    log.info('cleanUpOldOpengroups: ourNumber is not set');
    return;
  }
  if (!isPruningEnabled()) {
    log.info('Prune setting not enabled, skipping cleanUpOldOpengroups');
    return;
  }
  const communities = findConversationIds(`type = 'group' AND substr(id, 1, 4) = 'http'`);
  if (communities.length === 0) {
    log.info('cleanUpOldOpengroups: v2Convos is empty');
    return;
  }
  const db = assertGlobalInstance();
  db.transaction(() => {
    // Don't erase the words of these messages from the search index. With thousands of messages each day that
    // would be slow, and their text is public anyway.
    setSecureDelete(db, false);
    for (const id of communities) pruneCommunity(id, nowMs - PRUNED_AFTER_MS);
    setSecureDelete(db, true);
    removeInactiveContacts(ourNumber.split('.')[0]);
  })();
}

/** Deletes the cached swarms of conversations that no longer exist. */
export function cleanUpUnusedNodeForKeyEntriesOnStart(): void {
  const query = `DELETE FROM ${NODES_FOR_PUBKEY_TABLE} WHERE NOT EXISTS
    (SELECT 1 FROM ${CONVERSATIONS_TABLE} WHERE id = pubkey AND substr(id, 1, 4) != 'http')`;
  const { changes } = analyzeQuery(assertGlobalInstance(), query, {}).run();
  log.info(`cleanUpUnusedNodeForKeyEntriesOnStart removed ${changes} entries`);
}

/** Deletes old messages that would disappear after reading, but were never read. */
export function cleanUpUnreadExpiredDaRMessages(nowMs = readLastNetworkTime()): void {
  const sentBefore = nowMs - UNREAD_KEPT_MS;
  const condition = `expirationType = 'deleteAfterRead' AND unread = 1 AND sent_at <= $sentBefore`;
  const deleted = removeMessagesWhere(assertGlobalInstance(), condition, { sentBefore });
  log.info(
    `cleanUpUnreadExpiredDaRMessages: deleted ${deleted} messages sent before ${sentBefore}`,
  );
}

/**
 * Returns the last known time of the network, or 0. Use it to find old data, because the computer's clock may
 * be wrong. With 0, nothing is old enough to be deleted.
 */
export function readLastNetworkTime(): number {
  const time = getItemById(LAST_NETWORK_TIME_ITEM)?.value;
  return typeof time === 'number' ? time : 0;
}

function isPruningEnabled(): boolean {
  const value = getItemById(PRUNE_SETTING_ITEM)?.value;
  if (value !== undefined) return Boolean(value);
  log.info('cleanUpOldOpengroups: the prune setting is not set, forcing it to true');
  createOrUpdateItem({ id: PRUNE_SETTING_ITEM, value: true });
  return true;
}

function pruneCommunity(conversationId: string, sentBefore: number): void {
  const count = getMessagesCountByConversation(conversationId);
  if (count < MESSAGES_BEFORE_PRUNING) {
    log.info(`cleanUpOldOpengroups: keeping all ${count} messages of ${conversationId}`);
    return;
  }
  // Communities sort messages by server time, so both conditions select the same messages. The second one
  // makes the query fast, because only the sort time has an index.
  const condition = `conversationId = $conversationId AND serverTimestamp <= $sentBefore
    AND ${MessageColumns.coalesceSentAndReceivedAt} <= $sentBefore`;
  const params = { conversationId, sentBefore };
  const deleted = removeMessagesWhere(assertGlobalInstance(), condition, params);
  log.info(`cleanUpOldOpengroups: deleted ${deleted} of ${count} messages of ${conversationId}`);
}

/**
 * Keeps blocked people: the settings show their names. And without a conversation, they would stay blocked
 * here after another device has unblocked them.
 *
 * If we are in a group, deletes only people with blinded ids, whom we know from communities. All others may
 * be members of the group, and their names would be missing until the next poll. Its list of members can't be
 * read here.
 */
function removeInactiveContacts(ourId: string): void {
  const condition = `type = 'private' AND (active_at IS NULL OR active_at = 0) AND id != $ourId
    AND (substr(id, 1, 2) != '05'
      OR NOT EXISTS (SELECT 1 FROM ${CONVERSATIONS_TABLE} WHERE type = 'groupv2'))
    AND NOT EXISTS (SELECT 1 FROM ${MESSAGES_TABLE} WHERE source = ${CONVERSATIONS_TABLE}.id)`;
  const blocked = new Set((getItemById(BLOCKED_ITEM)?.value as string[] | null) ?? []);
  const inactive = findConversationIds(condition, { ourId }).filter(id => !blocked.has(id));
  if (inactive.length === 0) return;
  log.info(`Removing ${inactive.length} completely inactive convos`);
  removeConversation(inactive);
}

function findConversationIds(condition: string, params: Params = {}): string[] {
  const query = `SELECT id FROM ${CONVERSATIONS_TABLE} WHERE ${condition} ORDER BY id ASC`;
  return analyzeQuery(assertGlobalInstance(), query, params)
    .all<{ id: string }>()
    .map(({ id }) => id);
}
