/**
 * Converts items that contain encryption keys: pages use the keys as bytes, but the database stores them as
 * base64 text.
 */
import type { StoredItem } from '../shared/sql_operations';
import { type Bytes, fromArrayBufferToBase64, fromBase64ToArrayBuffer } from '../util/string';
import { channels } from './channels';
import { SettingsKey } from './settings_key';

const PROFILE_KEY_ITEM = 'profileKey';
const IDENTITY_BYTES = ['pubKey', 'privKey'];

export async function createOrUpdateItem(item: StoredItem): Promise<void> {
  if (!item.id) throw new Error('createOrUpdateItem: Provided data did not have a truthy id');
  const toText = (value: unknown) => fromArrayBufferToBase64(value as Bytes);
  await channels.createOrUpdateItem(convertBytes(item, toText));
}

export async function getItemById(id: string): Promise<StoredItem | null> {
  const item = await channels.getItemById(id);
  return item ? readItem(item) : null;
}

export async function getAllItems(): Promise<StoredItem[]> {
  return (await channels.getAllItems()).map(readItem);
}

export async function removeItemById(id: string): Promise<void> {
  await channels.removeItemById(id);
}

function readItem(item: StoredItem): StoredItem {
  return convertBytes(item, value => fromBase64ToArrayBuffer(value as string));
}

/**
 * Returns a copy of the item in which `convert` has changed the format of encryption keys. Returns items
 * without keys unchanged.
 */
function convertBytes(item: StoredItem, convert: (value: unknown) => unknown): StoredItem {
  if (!item.value) return item;
  if (item.id === PROFILE_KEY_ITEM) return { ...item, value: convert(item.value) };
  if (item.id !== SettingsKey.identityKey) return item;
  const value = { ...(item.value as Record<string, unknown>) };
  for (const name of IDENTITY_BYTES) {
    if (value[name]) value[name] = convert(value[name]);
  }
  return { ...item, value };
}
