/** Reads and writes the tables whose rows consist of an id and a record as JSON. */
import type { Database } from 'better-sqlite3';
import {
  type ATTACHMENT_DOWNLOADS_TABLE,
  analyzeQuery,
  type IDENTITY_KEYS_TABLE,
  type ITEMS_TABLE,
  jsonToObject,
  objectToJSON,
} from '../database_utility';
import { assertGlobalInstance, assertGlobalInstanceOrInstance } from '../sql_instance';

/**
 * SQL cannot take a table name as a parameter, so the functions put it into the query text. This
 * type limits which names they accept.
 */
type RecordTable =
  typeof ITEMS_TABLE | typeof IDENTITY_KEYS_TABLE | typeof ATTACHMENT_DOWNLOADS_TABLE;

/**
 * Replaces the whole record instead of merging it: fields missing from the new one are lost. The
 * id is stored in its column and also inside the JSON.
 */
export function createOrUpdate(
  table: RecordTable,
  record: { id: string },
  instance?: Database | null,
): void {
  const { id } = record;
  if (!id) throw new Error('createOrUpdate: Provided data did not have a truthy id');
  const query = `INSERT OR REPLACE INTO ${table} (id, json) VALUES ($id, $json)`;
  const db = assertGlobalInstanceOrInstance(instance);
  analyzeQuery(db, query, { id, json: objectToJSON(record) }).run();
}

/**
 * Returns null if there is no such row. The type T is only asserted, not checked against the
 * stored JSON.
 */
export function getById<T>(table: RecordTable, id: string, instance?: Database | null): T | null {
  const db = assertGlobalInstanceOrInstance(instance);
  const row = analyzeQuery(db, `SELECT json FROM ${table} WHERE id = $id`, { id }).get<{
    json: string;
  }>();
  return row ? jsonToObject<T>(row.json) : null;
}

export function removeById(table: RecordTable, id: string): void {
  if (Array.isArray(id)) throw new Error('removeById unexpected array');
  analyzeQuery(assertGlobalInstance(), `DELETE FROM ${table} WHERE id = $id`, { id }).run();
}
