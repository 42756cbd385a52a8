/** Converts database rows to records of the configuration objects, for step 31. */
import type { Database } from 'better-sqlite3';
import type {
  ContactInput,
  ContactsConfigWrapperNode,
  ConvoInfoVolatileWrapperNode,
  LegacyGroupInput,
  UserGroupsWrapperNode,
} from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { maybeArrayJSONtoArray } from '../../../shared/config_records';
import { log } from '../../../util/logger';
import { fromHexToArray } from '../../../util/string';
import { getV2OpenGroupRoom } from '../calls/community_rooms';
import { MESSAGES_TABLE } from '../table_names';
import { type ConversationRow, checkTargetMigration, hasDebugEnvVariable } from './migration_utils';

/**
 * Callers pass the number of their step to be checked against this one, because the functions here
 * read columns as they are at step 31; isPinned, for example, is already called priority.
 */
const VERSION = 31;
const DEFAULT_PRIORITY = 0;

/**
 * Adds a contact and its read state to the configuration objects. The note to self is not a contact: pass
 * null as `contactsConfigWrapper` to add only its read state.
 */
export function insertContactIntoContactWrapper(
  contact: ConversationRow,
  blockedNumbers: string[],
  contactsConfigWrapper: ContactsConfigWrapperNode | null,
  volatileConfigWrapper: ConvoInfoVolatileWrapperNode,
  db: Database,
  version: number,
): void {
  checkTargetMigration(version, VERSION);
  if (contactsConfigWrapper) {
    const isBlocked = blockedNumbers.includes(contact.id);
    setContactOrMinimalOne(
      contactsConfigWrapper,
      buildContact(contact, isBlocked),
      buildMinimalContact(contact, isBlocked),
    );
  }
  // The read state has its own try block, so a failure here is logged and the contact added above
  // stays.
  try {
    const lastReadTsMs = getLastReadPosition(db, contact.id, 'sent_at');
    volatileConfigWrapper.set1o1(contact.id, { lastReadTsMs, forcedUnread: false });
  } catch (error) {
    log.error(`set1o1 during migration failed with ${(error as Error).message} for ${contact.id}`);
  }
}

export function insertCommunityIntoWrapper(
  community: ConversationRow,
  userGroupConfigWrapper: UserGroupsWrapperNode,
  volatileConfigWrapper: ConvoInfoVolatileWrapperNode,
  db: Database,
  version: number,
): void {
  checkTargetMigration(version, VERSION);
  const room = getV2OpenGroupRoom(community.id, db);
  // A community can only be stored with its server, room and public key. If one is missing, the
  // community is skipped and the others still go through.
  if (!room?.serverUrl || !room.roomId || !room.serverPublicKey) {
    log.info('insertCommunityIntoWrapper did not find corresponding room details', community.id);
    return;
  }
  try {
    const fullUrl = userGroupConfigWrapper.buildFullUrlFromDetails(
      room.serverUrl,
      room.roomId,
      room.serverPublicKey,
    );
    if (hasDebugEnvVariable) log.info('adding community to the wrapper', fullUrl);
    userGroupConfigWrapper.setCommunityByFullUrl(fullUrl, community.priority || DEFAULT_PRIORITY);
    // Communities are measured by the server's time, while contacts and legacy groups use sent_at.
    // If the group object has refused the URL, this line is not reached, so no read state is
    // stored without its community.
    const lastReadTsMs = getLastReadPosition(db, community.id, 'serverTimestamp');
    volatileConfigWrapper.setCommunityByFullUrl(fullUrl, { lastReadTsMs, forcedUnread: false });
  } catch (error) {
    log.error(
      `setCommunityByFullUrl during migration failed with ${(error as Error).message} for ${community.id}`,
    );
  }
}

export function insertLegacyGroupIntoWrapper(
  legacyGroup: ConversationRow,
  userGroupConfigWrapper: UserGroupsWrapperNode,
  volatileConfigWrapper: ConvoInfoVolatileWrapperNode,
  db: Database,
  version: number,
): void {
  checkTargetMigration(version, VERSION);
  if (hasDebugEnvVariable) log.info('adding legacy group to the wrapper', legacyGroup.id);
  try {
    // Comes before the read state for the same reason as with communities: if the group is
    // refused, the exception skips the rest and only this group is lost.
    userGroupConfigWrapper.setLegacyGroup(buildLegacyGroup(legacyGroup));
    const lastReadTsMs = getLastReadPosition(db, legacyGroup.id, 'sent_at');
    volatileConfigWrapper.setLegacyGroup(legacyGroup.id, { lastReadTsMs, forcedUnread: false });
  } catch (error) {
    log.error(
      `setLegacyGroup during migration failed with ${(error as Error).message} for ${legacyGroup.id}`,
    );
  }
}

/**
 * Empty names become undefined. active_at is in milliseconds and is rounded down, so
 * 1,700,000,000,999 gives 1,700,000,000 seconds; if it is 0 or NULL, the current time is used. The
 * picture is added if either its URL or its key is present, with null for the other, and is left
 * out entirely if both are missing.
 */
export function buildContact(row: ConversationRow, isBlocked: boolean): ContactInput {
  const { avatarPointer, profileKey } = row;
  return {
    id: row.id,
    approved: Boolean(row.isApproved),
    approvedMe: Boolean(row.didApproveMe),
    blocked: isBlocked,
    priority: row.priority || DEFAULT_PRIORITY,
    nickname: row.nickname || undefined,
    name: row.displayNameInProfile || undefined,
    createdAtSeconds: row.active_at ? Math.floor(row.active_at / 1000) : nowInSeconds(),
    profileUpdatedSeconds: 0,
    ...((avatarPointer || profileKey) && {
      profilePicture: {
        url: avatarPointer || null,
        key: profileKey ? fromHexToArray(profileKey) : null,
      },
    }),
  };
}

/** The essential fields of a contact, used if the library refuses the full record. */
export function buildMinimalContact(row: ConversationRow, isBlocked: boolean): ContactInput {
  // Names, picture, priority and active_at of the row are not used, so an unusable value in one of
  // them cannot make this record fail as well. Approval and blocking are kept, because losing them
  // would change who may write to us.
  return {
    id: row.id,
    approved: Boolean(row.isApproved),
    approvedMe: Boolean(row.didApproveMe),
    blocked: isBlocked,
    priority: DEFAULT_PRIORITY,
    createdAtSeconds: nowInSeconds(),
    profileUpdatedSeconds: 0,
  };
}

/**
 * Tries the full record first and returns as soon as one is accepted. If both are refused, each
 * failure is logged and the contact is missing from the object, but no exception reaches the
 * caller's loop.
 */
export function setContactOrMinimalOne(
  contactsConfigWrapper: ContactsConfigWrapperNode,
  contact: ContactInput,
  minimalContact: ContactInput,
): void {
  if (hasDebugEnvVariable) log.info('adding contact to the wrapper', contact.id);
  for (const record of [contact, minimalContact]) {
    try {
      contactsConfigWrapper.set(record);
      return;
    } catch (error) {
      log.error(
        `contactsConfigWrapper.set during migration failed with ${(error as Error).message} for id: ${contact.id}`,
      );
    }
  }
}

/**
 * Membership decides who is in the group: with members a and b and admins b and c, a is a plain
 * member, b is an admin and c does not appear. The join time is turned from milliseconds into
 * seconds, and is 0 if unknown.
 */
export function buildLegacyGroup(row: ConversationRow): LegacyGroupInput {
  const admins = maybeArrayJSONtoArray(row.groupAdmins);
  return {
    pubkeyHex: row.id,
    name: row.displayNameInProfile || '',
    priority: row.priority || DEFAULT_PRIORITY,
    members: maybeArrayJSONtoArray(row.members).map(pubkeyHex => ({
      pubkeyHex,
      isAdmin: admins.includes(pubkeyHex),
    })),
    encPubkey: new Uint8Array(),
    encSeckey: new Uint8Array(),
    joinedAtSeconds: Math.floor((row.lastJoinedTimestamp || 0) / 1000),
  };
}

/**
 * Finds the newest time among the read messages of a conversation: with read messages at 100 and
 * 300 and an unread one at 500, the result is 300. The column name is part of the SQL text, since
 * names cannot be bound, and its type allows just two values.
 */
function getLastReadPosition(
  db: Database,
  conversationId: string,
  timeColumn: 'sent_at' | 'serverTimestamp',
): number {
  const newest = db
    .prepare(
      `SELECT MAX(COALESCE(${timeColumn}, 0)) FROM ${MESSAGES_TABLE}
      WHERE conversationId = ? AND unread = 0`,
    )
    .pluck()
    .get(conversationId);
  // MAX gives NULL if there are no read messages, and Number.isFinite turns that into 0.
  return Number.isFinite(newest) ? (newest as number) : 0;
}

function nowInSeconds(): number {
  return Math.floor(Date.now() / 1000);
}
