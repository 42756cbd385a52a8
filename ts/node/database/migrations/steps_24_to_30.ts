/*
 * Schema steps 24 to 30, each tied to its number through defineStep and run on the database it is
 * given. Step 24 spreads the JSON record of conversations over columns, and later steps work on
 * those columns: step 25 drops one of them and step 30 turns the pin flag into a priority. The
 * steps share nothing but the database, so the SQL of each relies on the schema that lower numbers
 * leave behind. Step 30 also gives communities new ids, which must change together in
 * conversations, messages and rooms.
 */
import type { Database } from 'better-sqlite3';
import { dropFtsAndTriggers, rebuildFtsTable } from '../search_index';
import { CONVERSATIONS_TABLE, MESSAGES_TABLE, OPEN_GROUP_ROOMS_V2_TABLE } from '../table_names';
import { moveMessages } from './message_moves';
import { moveDefaultCommunityServer } from './move_community_server';
import { defineStep } from './vorn_schema';

/**
 * New columns and their types. Each gets the value of the property with the same name in the old JSON record.
 */
const COLUMNS_FROM_MEMBERS = {
  zombies: "TEXT DEFAULT '[]'",
  left: 'INTEGER',
  expireTimer: 'INTEGER',
  mentionedUs: 'INTEGER',
  unreadCount: 'INTEGER',
  lastMessageStatus: 'TEXT',
  lastMessage: 'TEXT',
  lastJoinedTimestamp: 'INTEGER',
  groupAdmins: "TEXT DEFAULT '[]'",
  isKickedFromGroup: 'INTEGER',
  subscriberCount: 'INTEGER',
  is_medium_group: 'INTEGER',
  avatarPointer: 'TEXT',
  avatarHash: 'TEXT',
  nickname: 'TEXT',
  profileKey: 'TEXT',
  triggerNotificationsFor: "TEXT DEFAULT 'all'",
  isTrustedForAttachmentDownload: 'INTEGER DEFAULT 0',
  isPinned: 'INTEGER DEFAULT 0',
  isApproved: 'INTEGER DEFAULT 0',
  didApproveMe: 'INTEGER DEFAULT 0',
};

/**
 * Here the column name differs from the place of the value in the JSON record, so each entry holds
 * a path. The column avatarPathInAvatar is temporary: step 24 uses it to fill avatarInProfile
 * where that is NULL, then drops it.
 */
const COLUMNS_FROM_PATHS = {
  avatarInProfile: '$.profile.avatar',
  avatarPathInAvatar: '$.avatar.path',
  displayNameInProfile: '$.profile.displayName',
};

/** 2022-05-01 in UTC. Conversations without activity since then are hidden. */
const INACTIVE_BEFORE_MS = 1_651_363_200_000;
/**
 * The condition for contacts in step 31 spells out the same -1 to leave hidden chats out, so both
 * values must stay equal.
 */
const HIDDEN_PRIORITY = -1;
const DEFAULT_PRIORITY = 0;

export const updateToVessaSchemaVersion24 = defineStep(24, giveEveryAttributeItsColumn);

export const updateToVessaSchemaVersion25 = defineStep(25, db =>
  db.exec(`
    ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN readCapability INTEGER DEFAULT 1;
    ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN writeCapability INTEGER DEFAULT 1;
    ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN uploadCapability INTEGER DEFAULT 1;
    ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN conversationIdOrigin TEXT;
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN avatarHash;
    ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN avatarImageId INTEGER;
    CREATE INDEX messages_convo_serverID ON ${MESSAGES_TABLE}(serverId, conversationId);`),
);

export const updateToVessaSchemaVersion26 = defineStep(26, db =>
  db.exec(`ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN groupModerators TEXT DEFAULT '[]';`),
);

export const updateToVessaSchemaVersion27 = defineStep(27, moveDefaultCommunityServer);

/**
 * Changes nothing, but keeps the step numbers consecutive.
 */
export const updateToVessaSchemaVersion28 = defineStep(28, () => {});

export const updateToVessaSchemaVersion29 = defineStep(29, db => {
  dropFtsAndTriggers(db);
  db.exec(`
    CREATE INDEX messages_unread_by_conversation ON ${MESSAGES_TABLE}(unread, conversationId);`);
  rebuildFtsTable(db);
});

export const updateToVessaSchemaVersion30 = defineStep(30, db => {
  // The order matters: isPinned must be renamed before priority is set, and old activity times
  // must become 0 before the second UPDATE looks for 0. A private chat last active at
  // 1,600,000,000,000 is below the limit, gets active_at 0 and then priority -1, even if it was
  // pinned.
  db.exec(`
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN readCapability;
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN writeCapability;
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN uploadCapability;
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN subscriberCount;
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN groupModerators;
    ALTER TABLE ${CONVERSATIONS_TABLE} RENAME COLUMN isPinned TO priority;
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN is_medium_group;
    ALTER TABLE unprocessed DROP COLUMN serverTimestamp;
    ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN markedAsUnread BOOLEAN;

    UPDATE ${CONVERSATIONS_TABLE} SET active_at = 0
      WHERE type = 'private' AND active_at > 0 AND active_at < ${INACTIVE_BEFORE_MS};
    UPDATE ${CONVERSATIONS_TABLE} SET priority = ${HIDDEN_PRIORITY}
      WHERE type = 'private' AND (active_at IS NULL OR active_at = 0);

    CREATE TABLE configDump(
      variant TEXT NOT NULL,
      publicKey TEXT NOT NULL,
      data BLOB,
      PRIMARY KEY (publicKey, variant)
    );`);
  renameCommunitiesByUrl(db);
  // Step 24 overwrote the column default with NULL where the JSON record had no isPinned, so the
  // renamed column can still hold NULL here.
  db.exec(`
    UPDATE ${CONVERSATIONS_TABLE} SET priority = ${DEFAULT_PRIORITY} WHERE priority IS NULL;`);
});

/** Moves the properties of conversations to columns, then deletes the JSON record. */
function giveEveryAttributeItsColumn(db: Database): void {
  const added = [
    ...Object.entries(COLUMNS_FROM_MEMBERS),
    ...Object.keys(COLUMNS_FROM_PATHS).map(name => [name, 'TEXT']),
  ];
  // The members column is filled but not added above, so it must already exist in the table.
  const filled = [
    ...['members', ...Object.keys(COLUMNS_FROM_MEMBERS)].map(name => [name, `$.${name}`]),
    ...Object.entries(COLUMNS_FROM_PATHS),
  ];
  // The values must be read before the json column is dropped, and name must be copied before it
  // goes too. Column names are quoted because left is an SQL keyword. json_extract gives NULL for
  // a missing property, which replaces the default of the new column, and gives arrays as JSON
  // text.
  db.exec(`
    DELETE FROM ${CONVERSATIONS_TABLE} WHERE type = 'group' AND id LIKE 'publicChat:1@%';
    ${added
      .map(([name, type]) => `ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN "${name}" ${type};`)
      .join('\n')}
    UPDATE ${CONVERSATIONS_TABLE}
      SET ${filled.map(([name, path]) => `"${name}" = json_extract(json, '${path}')`).join(', ')};
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN json;

    UPDATE ${CONVERSATIONS_TABLE} SET displayNameInProfile = name
      WHERE type = 'group' AND id NOT LIKE 'publicChat:%';
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN profileName;
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN name;

    UPDATE ${CONVERSATIONS_TABLE} SET avatarInProfile = avatarPathInAvatar
      WHERE avatarInProfile IS NULL;
    ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN avatarPathInAvatar;

    CREATE INDEX conversation_nickname ON ${CONVERSATIONS_TABLE}(nickname);
    CREATE INDEX conversation_displayNameInProfile
      ON ${CONVERSATIONS_TABLE}(displayNameInProfile);`);
}

/** Changes the ids of communities from "publicChat:room@https://server" to "https://server/room". */
function renameCommunitiesByUrl(db: Database): void {
  // All ids are read into an array first, so the updates in the loop cannot disturb the query that
  // finds them.
  const oldIds = db
    .prepare(
      `SELECT id FROM ${CONVERSATIONS_TABLE}
      WHERE type = 'group' AND id LIKE 'publicChat:%@%' ORDER BY id`,
    )
    .pluck()
    .all() as string[];
  const renameConversation = db.prepare(
    `UPDATE ${CONVERSATIONS_TABLE} SET id = @newId WHERE id = @oldId`,
  );
  // A room stores the id of its conversation twice, in a column and in its JSON, and both copies
  // must change together.
  const renameInRoom = db.prepare(
    `UPDATE ${OPEN_GROUP_ROOMS_V2_TABLE}
    SET conversationId = @newId, json = json_set(json, '$.conversationId', @newId)
    WHERE conversationId = @oldId`,
  );
  // In "publicChat:main@" followed by the server URL, the first colon is at 10 and the @ at 15, so
  // the room is slice(11, 15), "main". The colon inside the URL comes later and does not matter.
  // The new id is the URL, a slash and "main".
  for (const oldId of oldIds) {
    const at = oldId.indexOf('@');
    const room = oldId.slice(oldId.indexOf(':') + 1, at);
    const newId = `${oldId.slice(at + 1)}/${room}`;
    renameConversation.run({ oldId, newId });
    moveMessages(db, oldId, newId);
    renameInRoom.run({ oldId, newId });
  }
}
