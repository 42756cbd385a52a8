/** The settings. They are read once when the page starts, then cached in memory. */
import { tell } from '../shared/events';
import type { StoredItem } from '../shared/sql_operations';
import { DEFAULT_RECENT_REACTS } from '../util/constants';
import { log } from '../util/logger';
import { createOrUpdateItem, getAllItems, getItemById, removeItemById } from './items';
import { SettingsKey } from './settings_key';
import { STORAGE_VERSION_ITEM, updateStorageSchema } from './storage_schema';

const SIGN_IN_BY_LINKING_ITEM = 'is_sign_in_by_linking';
const SIGN_IN_RECOVERY_PHRASE_ITEM = 'is_sign_in_recovery_phrase';
const RECOVERY_PHRASE_ITEM = 'mnemonic';
const RECENT_REACTIONS_ITEM = 'recent_reactions';
const PASSWORD_HASH_ITEM = 'passHash';

const items = new Map<string, StoredItem>();
let isReady = false;
let waiting: Array<() => void> = [];

/**
 * Saves a setting. `get` returns the new value at once. If saving fails, the old value is restored and the
 * promise rejects.
 */
async function put(key: string, value: unknown): Promise<void> {
  if (value === undefined) throw new Error('Tried to store undefined');
  warnUnlessReady('put', key);
  const item = { id: key, value };
  const old = items.get(key);
  items.set(key, item);
  // Emit the event before saving, so that switches react at once.
  tellChange(key);
  try {
    await createOrUpdateItem(item);
  } catch (error) {
    // Restore the stored value. It may differ from `old`, because saving `old` may have failed, too.
    const stored = await getItemById(key).catch(() => old);
    if (items.get(key) === item) {
      if (stored) items.set(key, stored);
      else items.delete(key);
      tellChange(key);
    }
    throw error;
  }
}

function tellChange(key: string): void {
  const value = items.get(key)?.value;
  if (value === undefined || typeof value === 'boolean' || typeof value === 'number') {
    tell('settingChanged', { id: key, value });
  } else tell('itemChanged', key);
}

function get<Value = unknown>(key: string): Value | undefined;
function get<Value>(key: string, defaultValue: Value): Value;
function get(key: string, defaultValue?: unknown): unknown {
  warnUnlessReady('get', key);
  const item = items.get(key);
  return item ? item.value : defaultValue;
}

function getBoolOr(key: string, fallback: boolean): boolean {
  const value = get(key);
  return typeof value === 'boolean' ? value : fallback;
}

function findIds(prefix: string): string[] {
  return [...items.keys()].filter(id => id.startsWith(prefix));
}

/** Deletes a setting. If that fails, restores the old value and rejects. */
async function remove(key: string): Promise<void> {
  warnUnlessReady('remove', key);
  const old = items.get(key);
  items.delete(key);
  tellChange(key);
  try {
    await removeItemById(key);
  } catch (error) {
    if (old && !items.has(key)) {
      items.set(key, old);
      tellChange(key);
    }
    throw error;
  }
}

async function increment(key: string): Promise<void> {
  const value = get(key) ?? 0;
  if (Number.isFinite(value)) await put(key, (value as number) + 1);
  else log.debug(`storage.increment: ${key} is no number`);
}

/** Runs the callback when the settings are loaded, or at once if they already are. */
function onready(callback: () => void): void {
  if (isReady) callback();
  else waiting.push(callback);
}

function reset(): void {
  items.clear();
  isReady = false;
}

async function fetch(): Promise<void> {
  reset();
  for (const item of await getAllItems()) items.set(item.id, item);
  isReady = true;
  try {
    await updateStorageSchema(Storage, getStorageSchemaVersion());
  } finally {
    // Run these callbacks even if the migration has failed, because the page's start waits for them.
    const callbacks = waiting;
    waiting = [];
    for (const callback of callbacks) callback();
  }
}

function warnUnlessReady(operation: string, key: string): void {
  if (!isReady) log.warn(`Called storage.${operation} before storage is ready. key:`, key);
}

export const Storage = { fetch, put, get, getBoolOr, findIds, remove, onready, reset, increment };

export async function setLocalPubKey(pubkey: string): Promise<void> {
  await put(SettingsKey.numberId, `${pubkey}.1`);
}

export function getOurPubKeyStrFromStorage(): string | undefined {
  return get<string>(SettingsKey.numberId)?.split('.')[0];
}

export const isSignInByLinking = () => get(SIGN_IN_BY_LINKING_ITEM, false);
export const setSignInByLinking = (isLinking: boolean) => put(SIGN_IN_BY_LINKING_ITEM, isLinking);

export const isSignWithRecoveryPhrase = () => get(SIGN_IN_RECOVERY_PHRASE_ITEM, false);
export const setSignWithRecoveryPhrase = (isRestored: boolean) =>
  put(SIGN_IN_RECOVERY_PHRASE_ITEM, isRestored);

export const getCurrentRecoveryPhrase = () => get<string>(RECOVERY_PHRASE_ITEM);
export const saveRecoveryPhrase = (words: string) => put(RECOVERY_PHRASE_ITEM, words);

export function getRecentReactions(): string[] {
  const reactions = get<string>(RECENT_REACTIONS_ITEM);
  return reactions ? reactions.split(' ') : DEFAULT_RECENT_REACTS;
}

export const saveRecentReactions = (reactions: string[]) =>
  put(RECENT_REACTIONS_ITEM, reactions.join(' '));

export const getPasswordHash = () => get<string>(PASSWORD_HASH_ITEM);
export const savePasswordHash = (hash: string) => put(PASSWORD_HASH_ITEM, hash);
export const forgetPasswordHash = () => remove(PASSWORD_HASH_ITEM);

export function getStorageSchemaVersion(): number {
  const version = get(STORAGE_VERSION_ITEM);
  return typeof version === 'number' ? version : 0;
}
