/** The list of blocked contacts. */
import { getItemById } from '../../data/items';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { tell } from '../../shared/events';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { getContactCached } from '../config_sync/mirrors/cached_contacts';
import { VessaUtilContact } from '../config_sync/mirrors/contacts';
import { Convo, trackSave } from './commit';

type Id = string | PubKey;

/** The ids of the blocked contacts, in the order in which they were blocked. */
let blocked = new Set<string>();
let isLoaded = false;

export const BlockedNumberController = {
  load,
  isBlocked,
  block,
  unblockAll,
  setBlocked: (id: Id, shouldBlock: boolean) => (shouldBlock ? block(id) : unblockAll([id])),
  getBlockedNumbers: () => [...blocked],
};

async function load(): Promise<void> {
  if (isLoaded) return;
  const item = await getItemById(SettingsKey.blocked);
  // Ignore `item` if another call has loaded the list in the meantime, because the list may have changed
  // since.
  if (!isLoaded) {
    blocked = new Set((item?.value as string[] | null) || []);
    isLoaded = true;
  }
}

/** Returns true if the contact is blocked. Until the list is loaded, returns false for everybody. */
function isBlocked(id: Id): boolean {
  return blocked.has(id instanceof PubKey ? id.key : id.toLowerCase());
}

async function block(id: Id): Promise<void> {
  const { key } = PubKey.cast(id);
  await load();
  if (blocked.has(key)) return;
  const saveBlock = async () => {
    await save([...blocked, key]);
    tell('contactBlocked', key);
    await Convo.commitConversationAndRefreshWrapper(key);
  };
  await trackSave(key, saveBlock());
}

async function unblockAll(ids: Id[]): Promise<void> {
  const keys = ids.map(id => PubKey.cast(id).key);
  await load();
  const unblocking = unblock(keys);
  for (const key of keys) void trackSave(key, unblocking);
  await unblocking;
}

async function unblock(keys: string[]): Promise<void> {
  const others = [...blocked].filter(id => !keys.includes(id));
  if (others.length < blocked.size) await save(others);
  for (const key of keys) {
    try {
      await Convo.commitConversationAndRefreshWrapper(key);
      await removeBlockFromConfig(key);
    } catch (error) {
      log.warn('failed to refresh an unblocked conversation', error);
    }
  }
}

/**
 * Removes the person from our configuration if the entry was only there to block them. Saves there first that
 * they are unblocked. Otherwise our other devices would take the removal for a deletion of the contact, and
 * block them again.
 */
async function removeBlockFromConfig(id: string): Promise<void> {
  const contact = getContactCached(id);
  if (!contact || !VessaUtilContact.isOnlyBlocked(contact)) return;
  await ContactsWrapperActions.set({ ...contact, blocked: false });
  await VessaUtilContact.removeContactFromWrapper(id);
}

/** Replaces the list of blocked people. If the new list can't be saved, keeps the old one and throws. */
async function save(ids: string[]): Promise<void> {
  const old = blocked;
  const changed = new Set(ids);
  blocked = changed;
  try {
    await Storage.put(SettingsKey.blocked, ids);
  } catch (error) {
    if (blocked === changed) blocked = old;
    throw error;
  }
}
