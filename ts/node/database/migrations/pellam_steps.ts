/** The first series of migrations. It creates the tables that the second series changes. */
import type { Database } from 'better-sqlite3';
import { log } from '../../../util/logger';
import {
  ATTACHMENT_DOWNLOADS_TABLE,
  CONVERSATIONS_TABLE,
  IDENTITY_KEYS_TABLE,
  ITEMS_TABLE,
  LAST_HASHES_TABLE,
  MESSAGES_FTS_TABLE,
  MESSAGES_TABLE,
  SEEN_MESSAGE_TABLE,
} from '../table_names';

/**
 * Builds the message, conversation, key and download tables in numbered steps and records the
 * progress as user_version in the database. defineStep turns a version and its SQL into a function
 * that compares this version with the one it is given, then runs the SQL and stores the new
 * version in one transaction. updateSchema reads user_version once and passes that value to the
 * steps in the order of SCHEMA_VERSIONS, so a step can rely on the tables of the earlier ones. A
 * failing step throws and ends the run, and the next start continues after the last stored
 * version.
 */
type Step = (currentVersion: number, db: Database) => void;

/**
 * Later steps drop indexes such as messages_unread and unprocessed_id by name and without IF
 * EXISTS, so renaming one here would make those steps fail on a new database.
 */
const createMessages = defineStep(
  1,
  `
  CREATE TABLE ${MESSAGES_TABLE}(
    id STRING PRIMARY KEY ASC,
    json TEXT,
    unread INTEGER,
    expires_at INTEGER,
    sent BOOLEAN,
    sent_at INTEGER,
    schemaVersion INTEGER,
    conversationId STRING,
    received_at INTEGER,
    source STRING,
    sourceDevice STRING,
    hasAttachments INTEGER,
    hasFileAttachments INTEGER,
    hasVisualMediaAttachments INTEGER
  );
  CREATE INDEX messages_unread ON ${MESSAGES_TABLE}(unread);
  CREATE INDEX messages_expires_at ON ${MESSAGES_TABLE}(expires_at);
  CREATE INDEX messages_receipt ON ${MESSAGES_TABLE}(sent_at);
  CREATE INDEX messages_schemaVersion ON ${MESSAGES_TABLE}(schemaVersion);
  CREATE INDEX messages_conversation ON ${MESSAGES_TABLE}(conversationId, received_at);
  CREATE INDEX messages_duplicate_check ON ${MESSAGES_TABLE}(source, sourceDevice, sent_at);
  CREATE INDEX messages_hasAttachments
    ON ${MESSAGES_TABLE}(conversationId, hasAttachments, received_at);
  CREATE INDEX messages_hasFileAttachments
    ON ${MESSAGES_TABLE}(conversationId, hasFileAttachments, received_at);
  CREATE INDEX messages_hasVisualMediaAttachments
    ON ${MESSAGES_TABLE}(conversationId, hasVisualMediaAttachments, received_at);

  CREATE TABLE unprocessed(id STRING, timestamp INTEGER, json TEXT);
  CREATE INDEX unprocessed_id ON unprocessed(id);
  CREATE INDEX unprocessed_timestamp ON unprocessed(timestamp);`,
);

/**
 * Added columns are NULL in existing rows, so the UPDATE fills them from the json column. A key
 * that is missing there leaves NULL, because json_extract returns NULL for an unknown path.
 */
const addExpiration = defineStep(
  2,
  `
  ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN expireTimer INTEGER;
  ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN expirationStartTimestamp INTEGER;
  ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN type STRING;
  CREATE INDEX messages_expiring
    ON ${MESSAGES_TABLE}(expireTimer, expirationStartTimestamp, expires_at);
  UPDATE ${MESSAGES_TABLE} SET
    expirationStartTimestamp = json_extract(json, '$.expirationStartTimestamp'),
    expireTimer = json_extract(json, '$.expireTimer'),
    type = json_extract(json, '$.type');`,
);

/**
 * The old messages_unread must go before its name can be used again. Both new indexes are partial:
 * messages_without_timer covers just the messages that have a timer but no expiry time yet.
 * ANALYZE gathers the statistics from which the query planner chooses an index.
 */
const narrowIndexes = defineStep(
  3,
  `
  DROP INDEX messages_expiring;
  DROP INDEX messages_unread;
  CREATE INDEX messages_without_timer ON ${MESSAGES_TABLE}(expireTimer, expires_at, type)
    WHERE expires_at IS NULL AND expireTimer IS NOT NULL;
  CREATE INDEX messages_unread ON ${MESSAGES_TABLE}(conversationId, unread)
    WHERE unread IS NOT NULL;
  ANALYZE;`,
);

/**
 * Conversations without active_at or type are left out of the partial indexes, so a query can use
 * these only if its condition excludes NULL.
 */
const createConversations = defineStep(
  4,
  `
  CREATE TABLE ${CONVERSATIONS_TABLE}(
    id STRING PRIMARY KEY ASC,
    json TEXT,
    active_at INTEGER,
    type STRING,
    members TEXT,
    name TEXT,
    profileName TEXT
  );
  CREATE INDEX conversations_active ON ${CONVERSATIONS_TABLE}(active_at)
    WHERE active_at IS NOT NULL;
  CREATE INDEX conversations_type ON ${CONVERSATIONS_TABLE}(type) WHERE type IS NOT NULL;`,
);

/**
 * Takes index 4, the place of version 5, so that the later steps keep theirs. It stores no
 * version: a database at 4 stays at 4 until the next step sets 6.
 */
const doNothing: Step = () => {};

/**
 * The unique indexes cover the pair of identity key and keyId, so two contacts may use the same
 * keyId, but one contact cannot have it twice. The last hashes have one row per snode here; the
 * second series widens that key.
 */
const createKeyTables = defineStep(
  6,
  `
  CREATE TABLE ${LAST_HASHES_TABLE}(snode TEXT PRIMARY KEY, hash TEXT, expiresAt INTEGER);
  CREATE TABLE ${SEEN_MESSAGE_TABLE}(hash TEXT PRIMARY KEY, expiresAt INTEGER);
  CREATE TABLE vessas(id STRING PRIMARY KEY ASC, number STRING, json TEXT);
  CREATE INDEX vessas_number ON vessas(number) WHERE number IS NOT NULL;
  CREATE TABLE groups(id STRING PRIMARY KEY ASC, json TEXT);
  CREATE TABLE ${IDENTITY_KEYS_TABLE}(id STRING PRIMARY KEY ASC, json TEXT);
  CREATE TABLE ${ITEMS_TABLE}(id STRING PRIMARY KEY ASC, json TEXT);
  CREATE TABLE preKeys(id INTEGER PRIMARY KEY ASC, recipient STRING, json TEXT);
  CREATE TABLE signedPreKeys(id INTEGER PRIMARY KEY ASC, json TEXT);
  CREATE TABLE contactPreKeys(
    id INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
    identityKeyString VARCHAR(255),
    keyId INTEGER,
    json TEXT
  );
  CREATE UNIQUE INDEX contact_prekey_identity_key_string_keyid
    ON contactPreKeys(identityKeyString, keyId);
  CREATE TABLE contactSignedPreKeys(
    id INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
    identityKeyString VARCHAR(255),
    keyId INTEGER,
    json TEXT
  );
  CREATE UNIQUE INDEX contact_signed_prekey_identity_key_string_keyid
    ON contactSignedPreKeys(identityKeyString, keyId);`,
);

/**
 * Changes a STRING column to TEXT, because the engine converts texts in STRING columns to numbers if they
 * look like numbers.
 */
const keepNumbersAsText = defineStep(
  7,
  `
  DROP INDEX vessas_number;
  ALTER TABLE vessas RENAME TO vessas_old;
  CREATE TABLE vessas(id TEXT PRIMARY KEY, number TEXT, json TEXT);
  CREATE INDEX vessas_number ON vessas(number) WHERE number IS NOT NULL;
  INSERT INTO vessas(id, number, json) SELECT id, number, json FROM vessas_old;
  DROP TABLE vessas_old;`,
);

/**
 * The bodies of existing messages are copied into the index by hand, since triggers see later
 * changes only. The update trigger deletes and inserts again, which keeps one index row per
 * message. As id is UNINDEXED, it is stored to find the message but is not searched.
 */
const indexBodies = defineStep(
  8,
  `
  ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN body TEXT;
  UPDATE ${MESSAGES_TABLE} SET body = json_extract(json, '$.body');

  CREATE VIRTUAL TABLE ${MESSAGES_FTS_TABLE} USING fts5(id UNINDEXED, body);
  INSERT INTO ${MESSAGES_FTS_TABLE}(id, body) SELECT id, body FROM ${MESSAGES_TABLE};
  CREATE TRIGGER messages_on_insert AFTER INSERT ON ${MESSAGES_TABLE} BEGIN
    INSERT INTO ${MESSAGES_FTS_TABLE}(id, body) VALUES (new.id, new.body);
  END;
  CREATE TRIGGER messages_on_delete AFTER DELETE ON ${MESSAGES_TABLE} BEGIN
    DELETE FROM ${MESSAGES_FTS_TABLE} WHERE id = old.id;
  END;
  CREATE TRIGGER messages_on_update AFTER UPDATE ON ${MESSAGES_TABLE} BEGIN
    DELETE FROM ${MESSAGES_FTS_TABLE} WHERE id = old.id;
    INSERT INTO ${MESSAGES_FTS_TABLE}(id, body) VALUES (new.id, new.body);
  END;`,
);

/**
 * The two partial indexes divide the downloads by pending: zero goes to the first, other numbers
 * to the second. A row with NULL is in neither, as both comparisons yield NULL.
 */
const createDownloads = defineStep(
  9,
  `
  CREATE TABLE ${ATTACHMENT_DOWNLOADS_TABLE}(
    id STRING PRIMARY KEY,
    timestamp INTEGER,
    pending INTEGER,
    json TEXT
  );
  CREATE INDEX attachment_downloads_timestamp ON ${ATTACHMENT_DOWNLOADS_TABLE}(timestamp)
    WHERE pending = 0;
  CREATE INDEX attachment_downloads_pending ON ${ATTACHMENT_DOWNLOADS_TABLE}(pending)
    WHERE pending != 0;`,
);

/**
 * Indexes follow a renamed table and keep their names, so they are dropped before the new table
 * needs those names. The INSERT names no columns, so its SELECT must keep the exact column order
 * of the new table.
 */
const splitUnprocessed = defineStep(
  10,
  `
  DROP INDEX unprocessed_id;
  DROP INDEX unprocessed_timestamp;
  ALTER TABLE unprocessed RENAME TO unprocessed_old;
  CREATE TABLE unprocessed(
    id STRING,
    timestamp INTEGER,
    version INTEGER,
    attempts INTEGER,
    envelope TEXT,
    decrypted TEXT,
    source TEXT,
    sourceDevice TEXT,
    serverTimestamp INTEGER
  );
  CREATE INDEX unprocessed_id ON unprocessed(id);
  CREATE INDEX unprocessed_timestamp ON unprocessed(timestamp);
  INSERT INTO unprocessed SELECT
    id,
    timestamp,
    json_extract(json, '$.version'),
    json_extract(json, '$.attempts'),
    json_extract(json, '$.envelope'),
    json_extract(json, '$.decrypted'),
    json_extract(json, '$.source'),
    json_extract(json, '$.sourceDevice'),
    json_extract(json, '$.serverTimestamp')
  FROM unprocessed_old;
  DROP TABLE unprocessed_old;`,
);

/**
 * Removes the table from step 6 together with its rows, which are not copied anywhere.
 */
const dropGroups = defineStep(11, 'DROP TABLE groups;');

/** The step to version N has the index N - 1. */
export const SCHEMA_VERSIONS: Step[] = [
  createMessages,
  addExpiration,
  narrowIndexes,
  createConversations,
  doNothing,
  createKeyTables,
  keepNumbersAsText,
  indexBodies,
  createDownloads,
  splitUnprocessed,
  dropGroups,
];

function defineStep(version: number, statements: string): Step {
  // currentVersion is the version from the start of the whole run, not the one that the previous
  // step has stored. With 7, the steps up to 7 return at once and 8 to 11 run.
  return (currentVersion, db) => {
    if (currentVersion >= version) return;
    log.info(`updateToSchemaVersion${version}: starting...`);
    db.transaction(() => {
      db.exec(statements);
      // The version is part of the database, so it is rolled back with the statements if one
      // fails. Stored outside the transaction, it could miss a finished step, and repeating that
      // step would fail, for example at a CREATE TABLE for an existing table.
      db.pragma(`user_version = ${version}`);
    })();
    log.info(`updateToSchemaVersion${version}: success!`);
  };
}
