/*
 * Schema steps 47 to 58, which remove old properties from messages, reorganise their indexes and
 * create the table for unsupported messages. Step 53 gives messages one time to sort by and adds
 * triggers that keep it right from then on. Step 51 is the exception to the usual frame, as it
 * runs without a transaction. The larger steps are separate functions that defineStep receives
 * directly.
 */
import type { Database } from 'better-sqlite3';
import { log } from '../../../util/logger';
import { createOrUpdateItem, getItemById } from '../calls/items';
import { dropFtsAndTriggers, rebuildFtsTableReferencingMessages } from '../search_index';
import { CONVERSATIONS_TABLE, MESSAGES_TABLE } from '../table_names';
import { refineMessageIndexes } from './message_indexes';
import { createUnsupportedMessageTableV58 } from './unsupported_messages';
import { defineStep, defineStepWithoutTransaction } from './vorn_schema';

/**
 * The variant of the entry that steps 55 and 56 remove from the stored list.
 */
const DONATE_APPEAL = 101;

/**
 * Steps 31 and 34 select groups by isKickedFromGroup, so the column can only go after them.
 * json_remove ignores paths that a message does not have.
 */
export const updateToVessaSchemaVersion47 = defineStep(47, db =>
  db.exec(`
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN isKickedFromGroup;
    UPDATE ${MESSAGES_TABLE} SET json = json_remove(json, '$.group', '$.isPublic');`),
);

export const updateToVessaSchemaVersion48 = defineStep(48, db =>
  db.exec(`ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN profileUpdatedSeconds INTEGER;`),
);

export const updateToVessaSchemaVersion49 = defineStep(49, db =>
  db.exec('DROP TABLE unprocessed;'),
);

export const updateToVessaSchemaVersion50 = defineStep(50, () => {});

/** Switches to incremental vacuum. This needs a full VACUUM, which is impossible inside a transaction. */
export const updateToVessaSchemaVersion51 = defineStepWithoutTransaction(51, db => {
  const start = performance.now();
  db.pragma('auto_vacuum = INCREMENTAL');
  log.info('Vacuuming DB (last before incremental vacuum). This might take a while.');
  db.exec('VACUUM;');
  log.info(`Vacuuming DB Finished in ${Math.round(performance.now() - start)}ms.`);
});

export const updateToVessaSchemaVersion52 = defineStep(52, db =>
  db.exec(`
    UPDATE ${MESSAGES_TABLE} SET json = json_remove(
      json, '$.schemaVersion', '$.recipients', '$.decrypted_at', '$.sourceDevice'
    );`),
);

export const updateToVessaSchemaVersion53 = defineStep(53, giveMessagesOneSortTime);

/**
 * Turns every value other than 1 into NULL, so that the partial index holds deleted messages only.
 * The old index has to go first, because SQLite refuses to drop a column that is still indexed.
 */
export const updateToVessaSchemaVersion54 = defineStep(54, db =>
  db.exec(`
    DROP INDEX IF EXISTS messages_isDeleted;
    ALTER TABLE ${MESSAGES_TABLE} RENAME COLUMN isDeleted TO isDeleted_old;
    ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN isDeleted INTEGER;
    UPDATE ${MESSAGES_TABLE} SET isDeleted = 1 WHERE isDeleted_old = 1;
    ALTER TABLE ${MESSAGES_TABLE} DROP COLUMN isDeleted_old;
    CREATE INDEX messages_isDeleted_conversationId
      ON ${MESSAGES_TABLE}(conversationId, isDeleted) WHERE isDeleted IS NOT NULL;`),
);

export const updateToVessaSchemaVersion55 = defineStep(55, removeDonateAppealCTAReadFlag);

/**
 * Runs the same function as step 55. It changes nothing if no entry with that variant is left.
 */
export const updateToVessaSchemaVersion56 = defineStep(56, removeDonateAppealCTAReadFlag);

export const updateToVessaSchemaVersion57 = defineStep(57, refineMessageIndexes);

export const updateToVessaSchemaVersion58 = defineStep(58, createUnsupportedMessageTableV58);

function giveMessagesOneSortTime(db: Database): void {
  db.exec(`
    ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN sort_timestamp_full INTEGER;
    ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN mentions_us BOOLEAN;`);
  dropFtsAndTriggers(db);
  rebuildFtsTableReferencingMessages(db);
  // The triggers below set the sort time of new and changed messages, unless it is already right.
  const sortTime = 'COALESCE(new.serverTimestamp, new.sent_at, new.received_at)';
  // IS NOT also compares NULL, which a new row without a sort time has; with <> the condition
  // would be NULL and the trigger would not fire. The UPDATE inside does not start the update
  // trigger again, because sort_timestamp_full is not among the columns that trigger watches.
  const correctSortTime = `WHEN new.sort_timestamp_full IS NOT ${sortTime} BEGIN
      UPDATE ${MESSAGES_TABLE} SET sort_timestamp_full = ${sortTime} WHERE rowid = new.rowid;
    END;`;
  // Existing messages are filled by this UPDATE, since the triggers only see later writes. SQLite
  // uses a partial index only for queries whose own condition implies that of the index, such as
  // unread = 1, and the index for calls only for queries with the same COALESCE expression.
  db.exec(`
    UPDATE ${MESSAGES_TABLE}
      SET sort_timestamp_full = COALESCE(serverTimestamp, sent_at, received_at);

    CREATE TRIGGER messages_insert_sort_timestamp AFTER INSERT ON ${MESSAGES_TABLE}
    ${correctSortTime}
    CREATE TRIGGER messages_update_sort_timestamp
    AFTER UPDATE OF serverTimestamp, sent_at, received_at ON ${MESSAGES_TABLE}
    ${correctSortTime}

    CREATE INDEX sort_timestamp_full_index ON ${MESSAGES_TABLE}(sort_timestamp_full DESC);
    CREATE INDEX sort_timestamp_full_conversation_index
      ON ${MESSAGES_TABLE}(conversationId, sort_timestamp_full DESC);
    CREATE INDEX messages_conversation_unread_sort
      ON ${MESSAGES_TABLE}(conversationId, unread, sort_timestamp_full DESC) WHERE unread = 1;
    CREATE INDEX messages_conversation_read_sort
      ON ${MESSAGES_TABLE}(conversationId, unread, sort_timestamp_full DESC) WHERE unread = 0;
    CREATE INDEX messages_conversation_unread ON ${MESSAGES_TABLE}(conversationId, unread);
    CREATE INDEX messages_expiring_index ON ${MESSAGES_TABLE}(expires_at);
    CREATE INDEX messages_expiring_timer_outgoing_index
      ON ${MESSAGES_TABLE}(expires_at, expireTimer, type);
    CREATE INDEX messages_mentionsUs_index
      ON ${MESSAGES_TABLE}(conversationId, unread, mentions_us, sort_timestamp_full);
    CREATE INDEX messages_id_hasAttachments_index
      ON ${MESSAGES_TABLE}(id, hasAttachments) WHERE hasAttachments = 1;
    CREATE INDEX messages_calls_index ON ${MESSAGES_TABLE}(COALESCE(sent_at, received_at) DESC)
      WHERE json ->> '$.callNotificationType' IS NOT NULL;`);
}

/** Resets the counter of the appeal for donations, so that it is shown again. */
function removeDonateAppealCTAReadFlag(db: Database): void {
  const id = 'ctaInteractions';
  const stored = getItemById(id, db)?.value;
  // A missing or malformed item counts as an empty list; then nothing is found below and nothing
  // is written.
  const interactions = Array.isArray(stored) ? (stored as Array<{ variant: number }>) : [];
  log.info('ctaInteractions before:', interactions);
  const appeal = interactions.findIndex(({ variant }) => variant === DONATE_APPEAL);
  // Removes one entry and keeps the order of the others: variants 5, 101, 7 become 5, 7. Without a
  // match the index is -1 and must not reach toSpliced, which would count it from the end and
  // remove the last entry.
  if (appeal >= 0) createOrUpdateItem({ id, value: interactions.toSpliced(appeal, 1) }, db);
  log.info('ctaInteractions after:', getItemById(id, db)?.value);
}
