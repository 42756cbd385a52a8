/*
 * Schema steps 35 to 46, most of them plain SQL that adds, drops or fills columns and creates
 * indexes. Some undo earlier steps by dropping columns that steps 24, 25 and 34 added, so the
 * order of the numbers must hold. Steps 42 and 45 also look at the data: one writes a setting
 * depending on the number of conversations, the other needs the id of the logged-in user and does
 * nothing without it.
 */
import { log } from '../../../util/logger';
import { createOrUpdateItem, getItemById } from '../calls/items';
import {
  CLOSED_GROUP_V2_KEY_PAIRS_TABLE,
  CONVERSATIONS_TABLE,
  ITEMS_TABLE,
  LAST_HASHES_TABLE,
  MESSAGES_TABLE,
  SEEN_MESSAGE_TABLE,
} from '../table_names';
import { getLoggedInUserConvoDuringMigration, ignoreUnlessDatabaseFails } from './migration_utils';
import { defineStep } from './vorn_schema';

/** The namespace of our contacts in our swarm. */
const CONTACTS_NAMESPACE = 3;

export const updateToVessaSchemaVersion35 = defineStep(35, db =>
  db.exec(`
    ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN lastMessageInteractionType TEXT;
    ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN lastMessageInteractionStatus TEXT;`),
);

export const updateToVessaSchemaVersion36 = defineStep(36, db =>
  db.exec(`
    CREATE INDEX messages_DaR_unread_sent_at
      ON ${MESSAGES_TABLE}(expirationType, unread, sent_at);`),
);

export const updateToVessaSchemaVersion37 = defineStep(37, db => {
  log.info('clearing SNODE_POOL_ITEM_ID cache');
  db.exec(`DELETE FROM ${ITEMS_TABLE} WHERE id = 'SNODE_POOL_ITEM_ID';`);
});

/**
 * The hash is copied, not moved: the JSON keeps its own value, and messages without one get NULL.
 * The column has to exist before the UPDATE and the three indexes that use it.
 */
export const updateToVessaSchemaVersion38 = defineStep(38, db =>
  db.exec(`
    ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN messageHash TEXT;
    UPDATE ${MESSAGES_TABLE} SET messageHash = json_extract(json, '$.messageHash');
    CREATE INDEX messages_t_messageHash ON ${MESSAGES_TABLE}(messageHash);
    CREATE INDEX messages_t_messageHash_author ON ${MESSAGES_TABLE}(messageHash, source);
    CREATE INDEX messages_t_messageHash_author_convoId
      ON ${MESSAGES_TABLE}(messageHash, source, conversationId);`),
);

export const updateToVessaSchemaVersion39 = defineStep(39, db =>
  db.exec(`
    ALTER TABLE ${SEEN_MESSAGE_TABLE} ADD COLUMN conversationId TEXT;
    CREATE INDEX seen_hashes_per_pubkey ON ${SEEN_MESSAGE_TABLE}(conversationId);`),
);

/**
 * Old errors are discarded rather than moved: they are removed from the JSON, and the new column
 * starts as NULL for existing messages.
 */
export const updateToVessaSchemaVersion40 = defineStep(40, db =>
  db.exec(`
    ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN errors TEXT;
    UPDATE ${MESSAGES_TABLE} SET json = json_remove(json, '$.errors');`),
);

export const updateToVessaSchemaVersion41 = defineStep(41, db =>
  db.exec(`ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN isExpired03Group BOOLEAN;`),
);

/** Hides the hints for new accounts if there are conversations. */
export const updateToVessaSchemaVersion42 = defineStep(42, db => {
  const id = 'showOnboardingAccountJustCreated';
  const count = db.prepare(`SELECT COUNT(*) FROM ${CONVERSATIONS_TABLE}`).pluck().get() as number;
  const before = getItemById(id, db)?.value;
  // One conversation is not enough: with 1 row the item stays unset, with 2 it becomes false. A
  // value that is already stored, true or false, is kept.
  if (count > 1 && (before === undefined || before === null)) {
    createOrUpdateItem({ id, value: false }, db);
  }
  log.info(`${id}: ${count} conversations, before ${before}, after ${getItemById(id, db)?.value}`);
});

/**
 * Afterwards no conversation has the mode legacy, so code that runs after this step need not
 * expect it from older rows.
 */
export const updateToVessaSchemaVersion43 = defineStep(43, db =>
  db.exec(`
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN hasOutdatedClient;
    UPDATE ${CONVERSATIONS_TABLE} SET expirationMode = 'deleteAfterSend'
      WHERE expirationMode = 'legacy';`),
);

export const updateToVessaSchemaVersion44 = defineStep(44, db =>
  db.exec(`
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN zombies;
    DROP TABLE ${CLOSED_GROUP_V2_KEY_PAIRS_TABLE};`),
);

/**
 * Deletes the stored hash of the last message fetched from our contacts' namespace, so that the next poll
 * reads all contacts again.
 */
export const updateToVessaSchemaVersion45 = defineStep(45, db => {
  try {
    const ourId = getLoggedInUserConvoDuringMigration(db)?.ourKeys.publicKeyHex;
    // Without an account there is no id to match, and no hash is deleted.
    if (!ourId) return;
    // The namespace limits the deletion to contacts; the stored hashes of our other namespaces
    // stay, so those are not fetched again.
    db.prepare(`DELETE FROM ${LAST_HASHES_TABLE} WHERE id = ? AND namespace = ?`).run(
      ourId,
      CONTACTS_NAMESPACE,
    );
  } catch (error) {
    ignoreUnlessDatabaseFails(error);
  }
});

export const updateToVessaSchemaVersion46 = defineStep(46, db =>
  db.exec(`
    ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN fallbackAvatarInProfile TEXT;
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN avatarImageId;`),
);
