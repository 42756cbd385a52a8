/** Finds files in the attachments folder that no message and no conversation uses. */
import { setImmediate } from 'node:timers/promises';
import type { StoredMessage } from '../../../shared/sql_operations';
import { log } from '../../../util/logger';
import {
  analyzeQuery,
  CONVERSATIONS_TABLE,
  jsonToObject,
  MESSAGES_TABLE,
} from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { getConversationCount } from './conversations';
import { getMessageCount } from './count_messages';
import { getExternalFilesForConversation, getExternalFilesForMessage } from './message_files';

const ROWS_AT_ONCE = 1000;

interface MessageRow {
  id: string;
  json: string;
}

interface ConversationRow {
  id: string;
  avatarInProfile: unknown;
  fallbackAvatarInProfile: unknown;
}

/**
 * Returns the files that no message and no conversation uses. They may include files that were written during
 * the search, so callers must not delete new files.
 */
export async function removeKnownAttachments(allAttachments: string[]): Promise<string[]> {
  const known = new Set<string>();
  log.info(`removeKnownAttachments: About to iterate through ${getMessageCount()} messages`);
  await walk<MessageRow>(
    `SELECT id, json FROM ${MESSAGES_TABLE} INDEXED BY messages_id_hasAttachments_index
      WHERE hasAttachments = 1 AND id > $lastId ORDER BY id ASC LIMIT ${ROWS_AT_ONCE}`,
    'messages',
    ({ json }) => getExternalFilesForMessage(jsonToObject<StoredMessage>(json)),
    known,
  );
  log.info(
    `removeKnownAttachments: About to iterate through ${getConversationCount()} conversations`,
  );
  await walk<ConversationRow>(
    `SELECT id, avatarInProfile, fallbackAvatarInProfile FROM ${CONVERSATIONS_TABLE}
      WHERE id > $lastId ORDER BY id ASC LIMIT ${ROWS_AT_ONCE}`,
    'conversations',
    ({ avatarInProfile, fallbackAvatarInProfile }) =>
      [avatarInProfile, fallbackAvatarInProfile].flatMap(getExternalFilesForConversation),
    known,
  );
  return allAttachments.filter(path => !known.has(path));
}

async function walk<Row extends { id: string }>(
  query: string,
  what: string,
  getPaths: (row: Row) => string[],
  known: Set<string>,
): Promise<void> {
  const start = performance.now();
  let count = 0;
  // Start with a value that is smaller than all ids, some of which are stored as numbers.
  let lastId: string | number = Number.NEGATIVE_INFINITY;
  for (;;) {
    const rows: Row[] = analyzeQuery(assertGlobalInstance(), query, { lastId }).all<Row>();
    for (const path of rows.flatMap(getPaths)) known.add(path);
    count += rows.length;
    if (rows.length < ROWS_AT_ONCE) break;
    lastId = rows[rows.length - 1].id;
    await setImmediate();
  }
  const tookMs = Math.round(performance.now() - start);
  log.info(`removeKnownAttachments: Done processing ${count} ${what} in ${tookMs}ms`);
}
