/** Stores the community rooms that we have joined. */
import type { Database } from 'better-sqlite3';
import type { OpenGroupV2Room } from '../../../shared/community_records';
import {
  analyzeQuery,
  jsonToObject,
  OPEN_GROUP_ROOMS_V2_TABLE,
  objectToJSON,
  parseJsonRows,
} from '../database_utility';
import { assertGlobalInstance, assertGlobalInstanceOrInstance } from '../sql_instance';

/**
 * Returns null if no room is stored for this conversation. The room is read from the json column
 * alone; the other columns serve to find and replace rows.
 */
export function getV2OpenGroupRoom(
  conversationId: string,
  instance?: Database | null,
): OpenGroupV2Room | null {
  const query = `SELECT json FROM ${OPEN_GROUP_ROOMS_V2_TABLE} WHERE conversationId = $conversationId`;
  const db = assertGlobalInstanceOrInstance(instance);
  const row = analyzeQuery(db, query, { conversationId }).get<{ json: string }>();
  return row ? jsonToObject<OpenGroupV2Room>(row.json) : null;
}

export function getAllV2OpenGroupRooms(instance?: Database | null): OpenGroupV2Room[] {
  const query = `SELECT json FROM ${OPEN_GROUP_ROOMS_V2_TABLE}`;
  const db = assertGlobalInstanceOrInstance(instance);
  return parseJsonRows(analyzeQuery(db, query, {}).all<{ json: string }>());
}

/**
 * Replaces a row with the same unique key as a whole. Nothing is merged, so pass the complete
 * room: a field that is left out is gone afterwards.
 */
export function saveV2OpenGroupRoom(room: OpenGroupV2Room, instance?: Database | null): void {
  const { serverUrl, roomId, conversationId } = room;
  // An empty string is rejected too, before anything is written. The functions that load or remove
  // a single room find it only by this id.
  if (!conversationId) throw new Error('saveV2OpenGroupRoom given an invalid conversationId');
  const query = `INSERT OR REPLACE INTO ${OPEN_GROUP_ROOMS_V2_TABLE} (serverUrl, roomId, conversationId, json)
    VALUES ($serverUrl, $roomId, $conversationId, $json)`;
  const params = { serverUrl, roomId, conversationId, json: objectToJSON(room) };
  analyzeQuery(assertGlobalInstanceOrInstance(instance), query, params).run();
}

export function saveV2OpenGroupRooms(rooms: OpenGroupV2Room[]): void {
  // If one room is rejected, the transaction rolls back and none of the rooms is stored.
  assertGlobalInstance().transaction(() => {
    for (const room of rooms) saveV2OpenGroupRoom(room);
  })();
}

export function removeV2OpenGroupRoom(conversationId: string): void {
  const query = `DELETE FROM ${OPEN_GROUP_ROOMS_V2_TABLE} WHERE conversationId = $conversationId`;
  analyzeQuery(assertGlobalInstance(), query, { conversationId }).run();
}
