/*
 * Continues the second series with steps 16 to 23, which add columns for server hashes, remove
 * outdated columns and json keys, and renew the search index. Indexes are dropped before the
 * columns they cover, and the search index is dropped before a mass change of messages and rebuilt
 * after it.
 */
import { dropFtsAndTriggers, rebuildFtsTable } from '../search_index';
import { CONVERSATIONS_TABLE, LAST_HASHES_TABLE, MESSAGES_TABLE } from '../table_names';
import { dropFriendRequestStatus } from './drop_friend_request_status';
import { defineStep } from './vorn_schema';

export const updateToVessaSchemaVersion16 = defineStep(16, db =>
  db.exec(`
    ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN serverHash TEXT;
    ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN isDeleted BOOLEAN;
    CREATE INDEX messages_serverHash ON ${MESSAGES_TABLE}(serverHash) WHERE serverHash IS NOT NULL;
    CREATE INDEX messages_isDeleted ON ${MESSAGES_TABLE}(isDeleted) WHERE isDeleted IS NOT NULL;

    ALTER TABLE unprocessed ADD COLUMN serverHash TEXT;
    CREATE INDEX messages_messageHash ON unprocessed(serverHash) WHERE serverHash IS NOT NULL;`),
);

/**
 * The inner json_set runs first. Without a WHERE, groups are approved too, and json_remove ignores
 * keys that a row lacks.
 */
export const updateToVessaSchemaVersion17 = defineStep(17, db =>
  db.exec(`
    UPDATE ${CONVERSATIONS_TABLE} SET json = json_remove(
      json_set(json, '$.isApproved', 1),
      '$.moderators', '$.dataMessage', '$.accessKey', '$.profileSharing', '$.vessaRestoreSeen'
    );`),
);

export const updateToVessaSchemaVersion18 = defineStep(18, db => {
  dropFtsAndTriggers(db);
  rebuildFtsTable(db);
});

/**
 * The engine refuses to drop a column that an index still uses, so the index goes first.
 */
export const updateToVessaSchemaVersion19 = defineStep(19, db =>
  db.exec(`
    DROP INDEX messages_schemaVersion;
    ALTER TABLE ${MESSAGES_TABLE} DROP COLUMN schemaVersion;`),
);

/**
 * moveDefaultCommunityServer calls the same function, so a change to it affects both migrations.
 */
export const updateToVessaSchemaVersion20 = defineStep(20, dropFriendRequestStatus);

export const updateToVessaSchemaVersion21 = defineStep(21, db =>
  db.exec(`
    UPDATE ${CONVERSATIONS_TABLE}
    SET json = json_set(json, '$.didApproveMe', 1, '$.isApproved', 1)
    WHERE type = 'private';`),
);

export const updateToVessaSchemaVersion22 = defineStep(22, db => {
  db.exec(`
    DROP INDEX messages_duplicate_check;
    ALTER TABLE ${MESSAGES_TABLE} DROP COLUMN sourceDevice;
    ALTER TABLE unprocessed DROP COLUMN sourceDevice;
    CREATE INDEX messages_duplicate_check ON ${MESSAGES_TABLE}(source, sent_at);`);
  // Changing every row is much faster without the triggers of the index.
  dropFtsAndTriggers(db);
  db.exec(`
    UPDATE ${MESSAGES_TABLE} SET json = json_remove(
      json, '$.schemaVersion', '$.recipients', '$.decrypted_at', '$.sourceDevice', '$.read_by'
    );`);
  // Must come after the UPDATE, or the restored triggers would run for every changed row.
  rebuildFtsTable(db);
});

/**
 * The engine cannot alter a primary key, so the table is copied. The INSERT leaves out namespace,
 * so a row (a, b) becomes (a, b, 0), and no two rows can collide because (id, snode) was the key
 * before.
 */
export const updateToVessaSchemaVersion23 = defineStep(23, db =>
  db.exec(`
    ALTER TABLE ${LAST_HASHES_TABLE} RENAME TO ${LAST_HASHES_TABLE}_old;
    CREATE TABLE ${LAST_HASHES_TABLE}(
      id TEXT,
      snode TEXT,
      hash TEXT,
      expiresAt INTEGER,
      namespace INTEGER NOT NULL DEFAULT 0,
      PRIMARY KEY (id, snode, namespace)
    );
    INSERT INTO ${LAST_HASHES_TABLE}(id, snode, hash, expiresAt)
      SELECT id, snode, hash, expiresAt FROM ${LAST_HASHES_TABLE}_old;
    DROP TABLE ${LAST_HASHES_TABLE}_old;`),
);
