import { CONFIG_DUMP_TABLE } from '../../../shared/config_records';
import { UNSUPPORTED_MESSAGE_TABLE } from '../../../shared/unsupported_messages';
import {
  ATTACHMENT_DOWNLOADS_TABLE,
  CONVERSATIONS_TABLE,
  dropFtsAndTriggers,
  IDENTITY_KEYS_TABLE,
  ITEMS_TABLE,
  LAST_HASHES_TABLE,
  MESSAGES_TABLE,
  NODES_FOR_PUBKEY_TABLE,
  rebuildFtsTableReferencingMessages,
  SEEN_MESSAGE_TABLE,
} from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { forgetErasedConversations } from './erase_conversation';
import { PASSWORD_HASH_ITEM } from './items';

const TABLES_OF_THE_ACCOUNT = [
  IDENTITY_KEYS_TABLE,
  LAST_HASHES_TABLE,
  NODES_FOR_PUBKEY_TABLE,
  SEEN_MESSAGE_TABLE,
  CONVERSATIONS_TABLE,
  MESSAGES_TABLE,
  UNSUPPORTED_MESSAGE_TABLE,
  ATTACHMENT_DOWNLOADS_TABLE,
  CONFIG_DUMP_TABLE,
];

/**
 * Deletes all data of the account. Keeps the hash of the password, because the password still encrypts the
 * file.
 */
export function removeAll(): void {
  const db = assertGlobalInstance();
  db.transaction(() => {
    // Create the search index again. That is much faster than removing each message from it, and also works
    // if the index is damaged.
    dropFtsAndTriggers(db);
    for (const table of TABLES_OF_THE_ACCOUNT) db.exec(`DELETE FROM ${table}`);
    db.prepare(`DELETE FROM ${ITEMS_TABLE} WHERE id IS NOT ?`).run(PASSWORD_HASH_ITEM);
    rebuildFtsTableReferencingMessages(db);
  })();
  forgetErasedConversations(db);
}
