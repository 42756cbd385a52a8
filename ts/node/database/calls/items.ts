/** Stores settings, flags and our own keys as items. */
import type { Database } from 'better-sqlite3';
import type { StoredItem } from '../../../shared/sql_operations';
import { fromBase64ToArray, toHex } from '../../../util/string';
import { analyzeQuery, IDENTITY_KEYS_TABLE, ITEMS_TABLE, parseJsonRows } from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { createOrUpdate, getById, removeById } from './records';

const IDENTITY_ITEM_ID = 'identityKey';
export const PASSWORD_HASH_ITEM = 'passHash';

export interface OurIdentityKeys {
  /** Our account id. */
  publicKeyHex: string;
  privateEd25519: Uint8Array;
}

export function createOrUpdateItem(item: StoredItem, instance?: Database | null): void {
  createOrUpdate(ITEMS_TABLE, item, instance);
}

export function getItemById(id: string, instance?: Database | null): StoredItem | null {
  return getById<StoredItem>(ITEMS_TABLE, id, instance);
}

export function getAllItems(): StoredItem[] {
  const query = `SELECT json FROM ${ITEMS_TABLE} ORDER BY id ASC`;
  return parseJsonRows(analyzeQuery(assertGlobalInstance(), query, {}).all<{ json: string }>());
}

export function removeItemById(id: string): void {
  removeById(ITEMS_TABLE, id);
}

/** Reads a key of our account from the table of older versions, which is no longer written. */
export function getIdentityKeyById(id: string, instance?: Database | null): StoredItem | null {
  return getById<StoredItem>(IDENTITY_KEYS_TABLE, id, instance);
}

/** Returns our keys, or null if there is no account or they cannot be read. */
export function getIdentityKeys(db: Database): OurIdentityKeys | null {
  try {
    const query = `SELECT json FROM ${ITEMS_TABLE} WHERE id = $id`;
    const row = analyzeQuery(db, query, { id: IDENTITY_ITEM_ID }).get<{ json: string }>();
    if (!row) return null;
    const { value } = JSON.parse(row.json);
    const privateKey = value?.ed25519KeyPair?.privateKey;
    if (!value?.pubKey || !privateKey) return null;
    // Bytes inside an item are stored as an object with the indexes as keys, in ascending order.
    const privateEd25519 = Uint8Array.from(Object.values<number>(privateKey));
    if (privateEd25519.length === 0) return null;
    return { publicKeyHex: toHex(fromBase64ToArray(value.pubKey)), privateEd25519 };
  } catch {
    return null;
  }
}
