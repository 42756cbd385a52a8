/** Logs the number of rows in each table. */
import { log } from '../../../util/logger';
import { MESSAGES_FTS_TABLE } from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';

const TABLES = [
  'attachment_downloads',
  'conversations',
  'encryptionKeyPairsForClosedGroupV2',
  'guardNodes',
  'identityKeys',
  'items',
  'lastHashes',
  'vorn_schema',
  'messages',
  'messages_fts_config',
  'messages_fts_data',
  'messages_fts_docsize',
  'messages_fts_idx',
  'nodesForPubkey',
  'openGroupRoomsV2',
  'seenMessages',
  'sqlite_sequence',
  'sqlite_stat1',
  'sqlite_stat4',
];

export function printDbStats(): void {
  for (const table of TABLES) log.info(`${table} entries count: ${getEntriesCountInTable(table)}`);
}

/**
 * Returns the number of rows, or 0 if the table does not exist, because the engine creates some tables only
 * when they are first used.
 */
function getEntriesCountInTable(table: string): number {
  if (table === MESSAGES_FTS_TABLE) {
    throw new Error('Not counting messages_fts table, as it is virtual and slow');
  }
  try {
    const db = assertGlobalInstance();
    const isThere = db.prepare('SELECT 1 FROM sqlite_master WHERE name = ?').get(table);
    if (!isThere) return 0;
    return db.prepare(`SELECT COUNT(*) FROM "${table}"`).pluck().get() as number;
  } catch (error) {
    log.error(`getEntriesCountInTable for ${table} failed with ${(error as Error).message}`);
    return 0;
  }
}
