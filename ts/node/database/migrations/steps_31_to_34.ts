/** Copies contacts, groups and settings to the configuration objects, which later versions use. */
import type { Database } from 'better-sqlite3';
import {
  ContactsConfigWrapperNode,
  ConvoInfoVolatileWrapperNode,
  UserConfigWrapperNode,
  UserGroupsWrapperNode,
} from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { log } from '../../../util/logger';
import { fromHexToArray } from '../../../util/string';
import { createOrUpdateItem, type OurIdentityKeys } from '../calls/items';
import { dropFtsAndTriggers, rebuildFtsTable } from '../search_index';
import { CONVERSATIONS_TABLE, MESSAGES_TABLE } from '../table_names';
import { writeConfigDump } from './config_dumps';
import {
  type ConversationRow,
  getBlockedNumbersDuringMigration,
  getConversationRow,
  getLoggedInUserConvoDuringMigration,
  ignoreUnlessDatabaseFails,
  type LoggedInUser,
} from './migration_utils';
import * as V31 from './v31';
import * as V33 from './v33';
import * as V34 from './v34';
import { defineStep } from './vorn_schema';

/**
 * This text is thrown by requireAccount and compared in logFailedStep, which is how a missing
 * account is told from a real failure. Both must use this constant.
 */
const NO_ACCOUNT = 'privateEd25519 was empty. Considering no users are logged in';

const CONTACTS = `type = 'private' AND active_at > 0 AND priority <> -1
  AND (didApproveMe OR isApproved) AND id <> @ourId AND id NOT LIKE '15%' AND id NOT LIKE '25%'`;
/**
 * Matches the URL form of community ids, which exists only after step 30 has renamed them.
 */
const COMMUNITIES = `type = 'group' AND active_at > 0 AND id LIKE 'http%'`;
/**
 * Works only up to step 46, because step 47 drops isKickedFromGroup. The quotes around left are
 * needed because it is an SQL keyword.
 */
const LEGACY_GROUPS = `type = 'group' AND active_at > 0 AND id LIKE '05%'
  AND isKickedFromGroup = 0 AND "left" = 0`;

export const updateToVessaSchemaVersion31 = defineStep(31, db => {
  try {
    // Without an account, requireAccount throws before any configuration object is created, and
    // the catch block logs that as information only.
    seedConfigDumps(db, requireAccount(db));
  } catch (error) {
    ignoreUnlessDatabaseFails(error, failure =>
      logFailedStep('failed to create initial wrapper', failure),
    );
  }
});

export const updateToVessaSchemaVersion32 = defineStep(32, db => {
  db.exec(`CREATE INDEX messages_conversationId ON ${MESSAGES_TABLE}(conversationId);`);
  dropFtsAndTriggers(db);
  rebuildFtsTable(db);
});

/**
 * Allows message requests from communities if there is no setting, because older versions always allowed
 * them.
 */
export const updateToVessaSchemaVersion33 = defineStep(33, db => {
  db.exec(`ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN blocksTolvanMsgReqsTimestamp INTEGER;`);
  // Without an account or a stored profile the step ends here, but the new column has already been
  // added in either case.
  const ourKeys = getLoggedInUserConvoDuringMigration(db)?.ourKeys;
  const stored = ourKeys && V33.fetchUserConfigDump(db, 33, ourKeys.publicKeyHex);
  if (!stored) return;
  const profile = new UserConfigWrapperNode(ourKeys.privateEd25519, stored.data);
  // Anything but a boolean means that no choice is stored. Only then is true set and the dump
  // written back; a stored false stays false.
  if (typeof profile.getEnableBlindedMsgRequest() !== 'boolean') {
    profile.setEnableBlindedMsgRequest(true);
    V33.writeUserConfigDump(db, 33, ourKeys.publicKeyHex, profile.dump());
  }
  // Read again after the possible change, so that the item in the database has the same value as
  // the configuration object.
  const value = profile.getEnableBlindedMsgRequest();
  createOrUpdateItem({ id: 'hasBlindedMsgRequestsEnabled', value }, db);
});

/** Stores for each conversation whether its messages disappear after sending or after reading. */
export const updateToVessaSchemaVersion34 = defineStep(34, db => {
  // This runs outside the try block, so the new columns exist even if the conversion below is
  // skipped. Messages without flags in their JSON get NULL.
  db.exec(`
    ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN expirationMode TEXT DEFAULT 'off';
    ALTER TABLE ${CONVERSATIONS_TABLE} ADD COLUMN hasOutdatedClient TEXT;
    ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN expirationType TEXT;
    ALTER TABLE ${MESSAGES_TABLE} ADD COLUMN flags INTEGER;
    UPDATE ${MESSAGES_TABLE} SET flags = json_extract(json, '$.flags');`);
  try {
    const { ourKeys } = requireAccount(db);
    // Our own chat must come first. It is of type private too, and once its mode is
    // deleteAfterSend, convertPrivateChats passes over it, because that function takes only chats
    // whose mode is still off.
    convertNoteToSelf(db, ourKeys);
    convertPrivateChats(db, ourKeys);
    convertLegacyGroups(db, ourKeys);
  } catch (error) {
    ignoreUnlessDatabaseFails(error, failure =>
      logFailedStep('Failed to migrate to disappearing messages v2', failure),
    );
  }
});

/** Logs why a step was skipped. In a new database there is no account, which is no error. */
function logFailedStep(what: string, { message, stack }: Error): void {
  if (message === NO_ACCOUNT) log.info(`${what}: there is no account yet`);
  else log.error(`${what}:`, message, stack);
}

/**
 * Turns a missing account into an exception, so that callers can treat it like other failures of
 * their step and need no check of their own.
 */
function requireAccount(db: Database): LoggedInUser {
  const loggedInUser = getLoggedInUserConvoDuringMigration(db);
  if (!loggedInUser) throw new Error(NO_ACCOUNT);
  return loggedInUser;
}

/**
 * Builds four configuration objects from nothing, which is what null as the second argument stands
 * for, and stores a dump of each. Every kind of conversation adds its read state to the shared
 * volatile object, so its dump has to be written last.
 */
function seedConfigDumps(db: Database, { ourKeys, ourConversation }: LoggedInUser): void {
  const { publicKeyHex: ourId, privateEd25519 } = ourKeys;
  const blockedNumbers = getBlockedNumbersDuringMigration(db);
  const profile = new UserConfigWrapperNode(privateEd25519, null);
  const contacts = new ContactsConfigWrapperNode(privateEd25519, null);
  const userGroups = new UserGroupsWrapperNode(privateEd25519, null);
  const volatile = new ConvoInfoVolatileWrapperNode(privateEd25519, null);
  // Checked before the first dump is written, so that keys without a conversation leave no partial
  // set of dumps behind.
  if (!ourConversation) {
    throw new Error('Failed to find our logged in conversation while migrating');
  }

  const { avatarPointer, profileKey } = ourConversation;
  profile.setNameTruncated(ourConversation.displayNameInProfile || '');
  profile.setPriority(ourConversation.priority || 0);
  // The picture is set only if both the URL and the key are present. If one is missing, both are
  // set to null, so the profile never gets half a picture.
  profile.setNewProfilePic(
    avatarPointer && profileKey
      ? { url: avatarPointer, key: fromHexToArray(profileKey) }
      : { url: null, key: null },
  );
  V31.insertContactIntoContactWrapper(ourConversation, blockedNumbers, null, volatile, db, 31);
  writeConfigDump(db, ourId, 'UserConfig', profile.dump());

  for (const contact of selectConversations(db, CONTACTS, ourId)) {
    V31.insertContactIntoContactWrapper(contact, blockedNumbers, contacts, volatile, db, 31);
  }
  writeConfigDump(db, ourId, 'ContactsConfig', contacts.dump());

  for (const community of selectConversations(db, COMMUNITIES, ourId)) {
    V31.insertCommunityIntoWrapper(community, userGroups, volatile, db, 31);
  }
  // Communities and legacy groups go into the same userGroups object, so its dump waits until both
  // loops are done.
  for (const legacyGroup of selectConversations(db, LEGACY_GROUPS, ourId)) {
    V31.insertLegacyGroupIntoWrapper(legacyGroup, userGroups, volatile, db, 31);
  }
  writeConfigDump(db, ourId, 'UserGroupsConfig', userGroups.dump());
  writeConfigDump(db, ourId, 'ConvoInfoVolatileConfig', volatile.dump());
}

function convertNoteToSelf(db: Database, ourKeys: OurIdentityKeys): void {
  const { publicKeyHex: ourId, privateEd25519 } = ourKeys;
  const isOurs = `id = @ourId AND type = 'private'`;
  // Our chat has no timer if no row changed, and then the stored profile needs no update.
  if (!setModeOfTimedChats(db, 'deleteAfterSend', isOurs, ourId)) return;
  const stored = V34.fetchConfigDumps(db, 34, ourId, 'UserConfig');
  // The mode in the conversations table is already set at this point; only the configuration
  // object stays as it was.
  if (!stored) {
    log.info('no user profile is stored, so the timer of our note to self is not converted');
    return;
  }
  const profile = new UserConfigWrapperNode(privateEd25519, stored.data);
  profile.setNoteToSelfExpiry(getConversationRow(db, ourId)?.expireTimer ?? 0);
  V34.writeConfigDumps(db, 34, ourId, 'UserConfig', profile.dump());
}

function convertPrivateChats(db: Database, ourKeys: OurIdentityKeys): void {
  const { publicKeyHex: ourId, privateEd25519 } = ourKeys;
  // The value off is the default of the column added in this step, so it marks chats that no
  // earlier conversion has touched.
  const isUnchangedChat = `type = 'private' AND expirationMode = 'off'`;
  if (!setModeOfTimedChats(db, 'deleteAfterRead', isUnchangedChat, ourId)) return;
  // Narrower than the UPDATE above: a hidden or unapproved chat gets its mode in the table, but is
  // not written to the contacts object.
  const timed = `${CONTACTS} AND expirationMode = 'deleteAfterRead' AND expireTimer > 0`;
  const rows = selectConversations(db, timed, ourId);
  const stored = V34.fetchConfigDumps(db, 34, ourId, 'ContactsConfig');
  // With nothing to change or no dump to start from, no configuration object is opened and the
  // stored dump is not rewritten.
  if (rows.length === 0 || !stored) return;
  const blockedNumbers = getBlockedNumbersDuringMigration(db);
  const contacts = new ContactsConfigWrapperNode(privateEd25519, stored.data);
  for (const row of rows) {
    V34.updateContactInContactWrapper(row, blockedNumbers, contacts, 34);
  }
  V34.writeConfigDumps(db, 34, ourId, 'ContactsConfig', contacts.dump());
}

/**
 * Follows the same path as convertPrivateChats, but groups get deleteAfterSend. Groups that we
 * left or were removed from change in the table only, since LEGACY_GROUPS excludes them from the
 * update of the configuration object.
 */
function convertLegacyGroups(db: Database, ourKeys: OurIdentityKeys): void {
  const { publicKeyHex: ourId, privateEd25519 } = ourKeys;
  const isUnchangedGroup = `type = 'group' AND id LIKE '05%' AND expirationMode = 'off'`;
  if (!setModeOfTimedChats(db, 'deleteAfterSend', isUnchangedGroup, ourId)) return;
  const timed = `${LEGACY_GROUPS} AND expirationMode = 'deleteAfterSend' AND expireTimer > 0`;
  const rows = selectConversations(db, timed, ourId);
  const stored = V34.fetchConfigDumps(db, 34, ourId, 'UserGroupsConfig');
  if (rows.length === 0 || !stored) return;
  const userGroups = new UserGroupsWrapperNode(privateEd25519, stored.data);
  for (const row of rows) V34.updateLegacyGroupInWrapper(row, userGroups, 34);
  V34.writeConfigDumps(db, 34, ourId, 'UserGroupsConfig', userGroups.dump());
}

/**
 * Sets the mode of disappearing messages for the chats that match the condition and have a timer. Returns
 * false if there are none.
 */
function setModeOfTimedChats(
  db: Database,
  mode: string,
  condition: string,
  ourId: string,
): boolean {
  // The condition becomes part of the SQL text, while values are bound. ourId is passed even if
  // the condition does not use it, because better-sqlite3 ignores extra named values but throws if
  // one is missing. A NULL timer does not match.
  const { changes } = db
    .prepare(
      `UPDATE ${CONVERSATIONS_TABLE} SET expirationMode = @mode
      WHERE ${condition} AND expireTimer > 0`,
    )
    .run({ mode, ourId });
  return changes > 0;
}

function selectConversations(db: Database, condition: string, ourId: string): ConversationRow[] {
  return db
    .prepare(`SELECT * FROM ${CONVERSATIONS_TABLE} WHERE ${condition}`)
    .all({ ourId }) as ConversationRow[];
}
