/*
 * Defines steps 1 to 15 of the second series, which extend and clean up the tables of the first.
 * Nearly all of them hand fixed SQL to defineStep, while step 9 works through the groups one by
 * one in code. The order matters, because later steps empty or drop what earlier ones create, such
 * as pairingAuthorisations from step 2.
 */
import type { Database } from 'better-sqlite3';
import { log } from '../../../util/logger';
import { getMessagesCountByConversation } from '../calls/count_messages';
import {
  CLOSED_GROUP_V2_KEY_PAIRS_TABLE,
  CONVERSATIONS_TABLE,
  GUARD_NODE_TABLE,
  LAST_HASHES_TABLE,
  MESSAGES_TABLE,
  NODES_FOR_PUBKEY_TABLE,
  OPEN_GROUP_ROOMS_V2_TABLE,
} from '../table_names';
import { moveMessages } from './message_moves';
import { defineStep } from './vorn_schema';

const LEGACY_GROUP_PREFIX = '__lexward_group__!';

export const updateToVessaSchemaVersion1 = defineStep(1, db =>
  db.exec(`
    ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN serverId INTEGER;
    CREATE TABLE servers(serverUrl STRING PRIMARY KEY ASC, token TEXT);`),
);

/**
 * A pair of devices is unique in its order: (A, B) can be stored once, but (B, A) may stand beside
 * it.
 */
export const updateToVessaSchemaVersion2 = defineStep(2, db =>
  db.exec(`
    CREATE TABLE pairingAuthorisations(
      id INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
      primaryDevicePubKey VARCHAR(255),
      secondaryDevicePubKey VARCHAR(255),
      isGranted BOOLEAN,
      json TEXT,
      UNIQUE(primaryDevicePubKey, secondaryDevicePubKey)
    );`),
);

export const updateToVessaSchemaVersion3 = defineStep(3, db =>
  db.exec(`
    CREATE TABLE ${GUARD_NODE_TABLE}(
      id INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
      ed25519PubKey VARCHAR(64)
    );`),
);

/**
 * Drops the old hashes without copying them. The new key allows one hash per id and snode, where
 * the old one allowed a single hash per snode.
 */
export const updateToVessaSchemaVersion4 = defineStep(4, db =>
  db.exec(`
    DROP TABLE ${LAST_HASHES_TABLE};
    CREATE TABLE ${LAST_HASHES_TABLE}(
      id TEXT, snode TEXT, hash TEXT, expiresAt INTEGER, PRIMARY KEY (id, snode)
    );
    ALTER TABLE unprocessed ADD COLUMN senderIdentity TEXT;`),
);

export const updateToVessaSchemaVersion5 = defineStep(5, db =>
  db.exec(`CREATE TABLE ${NODES_FOR_PUBKEY_TABLE}(pubkey TEXT PRIMARY KEY, json TEXT);`),
);

export const updateToVessaSchemaVersion6 = defineStep(6, db =>
  db.exec(`DELETE FROM ${CONVERSATIONS_TABLE} WHERE type = 'group' AND id LIKE 'rss://%';`),
);

export const updateToVessaSchemaVersion7 = defineStep(7, db =>
  db.exec('DELETE FROM pairingAuthorisations;'),
);

export const updateToVessaSchemaVersion8 = defineStep(8, db =>
  db.exec(`ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN serverTimestamp INTEGER;`),
);

export const updateToVessaSchemaVersion9 = defineStep(9, removeLegacyGroupPrefix);

export const updateToVessaSchemaVersion10 = defineStep(10, db =>
  db.exec(`
    CREATE TABLE ${CLOSED_GROUP_V2_KEY_PAIRS_TABLE}(
      id INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
      groupPublicKey TEXT,
      timestamp NUMBER,
      json TEXT
    );`),
);

/**
 * Changes nothing, but keeps the number 11 occupied.
 */
export const updateToVessaSchemaVersion11 = defineStep(11, () => {});

/**
 * The key includes the server, so the same roomId can exist on several servers. conversationId may
 * be NULL, and moveRooms does not save such rooms again.
 */
export const updateToVessaSchemaVersion12 = defineStep(12, db =>
  db.exec(`
    CREATE TABLE ${OPEN_GROUP_ROOMS_V2_TABLE}(
      serverUrl TEXT NOT NULL,
      roomId TEXT NOT NULL,
      conversationId TEXT,
      json TEXT,
      PRIMARY KEY (serverUrl, roomId)
    );`),
);

/**
 * This setting makes the engine overwrite deleted content with zeros. openWith also sets it for
 * the connections that it returns.
 */
export const updateToVessaSchemaVersion13 = defineStep(13, db => {
  db.pragma('secure_delete = ON');
});

/**
 * No step up to this one creates senderKeys, so without IF EXISTS its DROP would fail.
 */
export const updateToVessaSchemaVersion14 = defineStep(14, db =>
  db.exec(`
    DROP TABLE IF EXISTS servers;
    DROP TABLE IF EXISTS vessas;
    DROP TABLE IF EXISTS preKeys;
    DROP TABLE IF EXISTS contactPreKeys;
    DROP TABLE IF EXISTS contactSignedPreKeys;
    DROP TABLE IF EXISTS signedPreKeys;
    DROP TABLE IF EXISTS senderKeys;`),
);

export const updateToVessaSchemaVersion15 = defineStep(15, db =>
  db.exec(`
    DROP TABLE pairingAuthorisations;
    DROP TRIGGER IF EXISTS messages_on_delete;
    DROP TRIGGER IF EXISTS messages_on_update;`),
);

/**
 * Removes the old prefix from the ids of groups. If a group is stored both with and without the prefix, keeps
 * the conversation with more messages, with all messages of both.
 */
function removeLegacyGroupPrefix(db: Database): void {
  // An underscore matches any character in LIKE, so it is escaped here. The backslashes are
  // doubled because the template literal consumes one of each pair.
  const groups = db
    .prepare(
      `SELECT id, json FROM ${CONVERSATIONS_TABLE}
      WHERE type = 'group' AND id LIKE '\\_\\_lexward\\_group\\_\\_!%' ESCAPE '\\'`,
    )
    .all() as Array<{ id: string; json: string }>;
  // Read once before the loop, which is enough: two different prefixed ids cannot become the same
  // new id.
  const knownIds = new Set(db.prepare(`SELECT id FROM ${CONVERSATIONS_TABLE}`).pluck().all());
  const removeConversation = db.prepare(`DELETE FROM ${CONVERSATIONS_TABLE} WHERE id = ?`);
  const renameConversation = db.prepare(
    `UPDATE ${CONVERSATIONS_TABLE} SET id = @newId, json = @json WHERE id = @oldId`,
  );

  for (const { id: oldId, json } of groups) {
    const newId = oldId.replace(LEGACY_GROUP_PREFIX, '');
    log.info(`migrating conversation, ${oldId} to ${newId}`);
    if (knownIds.has(newId)) {
      const countMessagesOld = getMessagesCountByConversation(oldId, db);
      const countMessagesNew = getMessagesCountByConversation(newId, db);
      log.info(
        'Found a duplicate conversation after prefix removing. We need to take care of it',
        `countMessagesOld: ${countMessagesOld}, countMessagesNew: ${countMessagesNew}`,
      );
      // With 5 old and 3 new messages, the row with newId goes and the rename below takes over its
      // id. With 3 and 3, the prefixed row goes and the rename finds nothing to change. The counts
      // must be taken before the messages move.
      removeConversation.run(countMessagesOld > countMessagesNew ? newId : oldId);
    }
    // The id is the primary key, so this would fail if a row with newId still existed. The json
    // holds a copy of the id, which must change with it.
    renameConversation.run({
      oldId,
      newId,
      json: JSON.stringify({ ...JSON.parse(json), id: newId }),
    });
    // Needed whichever row was kept, since the messages of the old conversation still refer to the
    // prefixed id.
    moveMessages(db, oldId, newId);
  }
}
