/** Replaces the old IP address of the default community server by its domain name. */
import type { Database } from 'better-sqlite3';
import { log } from '../../../util/logger';
import { getAllV2OpenGroupRooms, saveV2OpenGroupRoom } from '../calls/community_rooms';
import { dropFtsAndTriggers, rebuildFtsTable } from '../search_index';
import { CONVERSATIONS_TABLE, MESSAGES_TABLE, OPEN_GROUP_ROOMS_V2_TABLE } from '../table_names';
import { dropFriendRequestStatus } from './drop_friend_request_status';
import { moveMessages } from './message_moves';
import type { MigrationContext } from './vorn_schema';

interface ServerMove {
  address: string;
  domain: string;
}

export function moveDefaultCommunityServer(db: Database, context: MigrationContext): void {
  dropFriendRequestStatus(db);
  // Skip this if the old address is unknown, since an empty address would match all communities.
  if (context.formerCommunityAddress && context.communityDomain) {
    const move = {
      address: context.formerCommunityAddress,
      domain: context.communityDomain,
    };
    moveRooms(db, move);
    moveConversations(db, move);
    moveMessagesOfServer(db, move);
  }
  log.info('removing lastMessageDeletedServerID & lastMessageFetchedServerID from rooms table');
  db.exec(`
    UPDATE ${OPEN_GROUP_ROOMS_V2_TABLE} SET json = json_remove(
      json, '$.lastMessageDeletedServerID', '$.lastMessageFetchedServerID', '$.token'
    );`);
  log.info(
    'removing lastMessageDeletedServerID & lastMessageFetchedServerID from rooms table. done',
  );
}

/** Moves the rooms to the new domain. Skips those that already exist there. */
function moveRooms(db: Database, move: ServerMove): void {
  const rooms = getAllV2OpenGroupRooms(db);
  const formerRooms = rooms.filter(({ serverUrl }) => serverUrl.includes(move.address));
  const domainRoomIds = new Set(
    rooms.filter(({ serverUrl }) => serverUrl.includes(move.domain)).map(room => room.roomId),
  );
  const movingRooms = formerRooms.filter(({ roomId }) => !domainRoomIds.has(roomId));
  log.info(`community rooms of the former address: ${formerRooms.length}`);
  log.info(`community rooms moving to the domain: ${movingRooms.map(({ roomId }) => roomId)}`);

  db.prepare(`DELETE FROM ${OPEN_GROUP_ROOMS_V2_TABLE} WHERE instr(serverUrl, ?) > 0`).run(
    move.address,
  );
  for (const room of movingRooms) {
    if (!room.conversationId) continue;
    const conversationId = toDomainId(room.conversationId, move);
    saveV2OpenGroupRoom({ ...room, serverUrl: `https://${move.domain}`, conversationId }, db);
  }
}

function moveConversations(db: Database, move: ServerMove): void {
  const ids = db
    .prepare(
      `SELECT id FROM ${CONVERSATIONS_TABLE}
      WHERE type = 'group' AND id LIKE 'publicChat:__%@%' ORDER BY id`,
    )
    .pluck()
    .all() as string[];
  const domainRooms = new Set(
    ids.filter(id => id.includes(move.domain)).map(getRoomIdFromConversationId),
  );
  // Ignore conflicts: the same room may be stored with two spellings of the old address, for example with
  // http and https.
  const rename = db.prepare(`UPDATE OR IGNORE ${CONVERSATIONS_TABLE} SET id = ? WHERE id = ?`);
  for (const id of ids.filter(each => each.includes(move.address))) {
    const room = getRoomIdFromConversationId(id);
    if (room && !domainRooms.has(room)) rename.run(toDomainId(id, move), id);
  }
  db.prepare(`DELETE FROM ${CONVERSATIONS_TABLE} WHERE instr(id, ?) > 0`).run(move.address);
}

/** Moves the messages to the new domain, also those of rooms that already exist there. */
function moveMessagesOfServer(db: Database, move: ServerMove): void {
  dropFtsAndTriggers(db);
  const formerIds = db
    .prepare(`SELECT conversationId FROM ${MESSAGES_TABLE} WHERE instr(conversationId, ?) > 0`)
    .pluck()
    .all(move.address) as string[];
  log.info(`Count of messages to be migrated: ${formerIds.length}`);
  for (const id of new Set(formerIds)) moveMessages(db, id, toDomainId(id, move));
  rebuildFtsTable(db);
}

function toDomainId(id: string, { address, domain }: ServerMove): string {
  const domainUrl = `https://${domain}`;
  return id
    .replace(`https://${address}`, domainUrl)
    .replace(`http://${address}`, domainUrl)
    .replace(address, domainUrl);
}

/** Returns the room's id without the server's address, so it is the same before and after the move. */
function getRoomIdFromConversationId(id: string): string | null {
  const colon = id.indexOf(':');
  const at = id.indexOf('@');
  return colon >= 0 && colon < at ? id.slice(colon, at) : null;
}
