/** Caches the contacts of our configuration, and updates them there when a conversation has changed. */
import type { Contact, ContactTimes } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { Storage } from '../../../data/storage';
import { getContactInfoFromDBValues } from '../../../shared/config_records';
import { CONVERSATION_PRIORITIES } from '../../../shared/conversation_records';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { toSeconds } from '../../../util/timestamp';
import { ContactsWrapperActions } from '../../../webworker/wrappers/contacts';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { cachedContacts } from './cached_contacts';

/** The deletions that this device has applied: when each contact and its chat were last deleted. */
let followedDeletions = new Map<string, ContactTimes>();
/**
 * Stores `followedDeletions` from before a merge until the merged changes are applied. After a crash in
 * between, the new deletions can still be recognised.
 */
const FOLLOWED_BEFORE_MERGE_ITEM = 'followedDeletionsBeforeMerge';
/**
 * True from the start of a merge until its changes are being applied. If a conversation is saved in between, it
 * may still contain messages that another device has deleted.
 */
let isMerging = false;

export const VessaUtilContact = {
  isContactToStoreInWrapper,
  isOnlyBlocked,
  insertContactFromDBIntoWrapperAndRefresh,
  refreshMappedValue,
  fillCache,
  takeNewDeletions,
  loadFollowedDeletions,
  keepFollowedDeletions,
  endMerge,
  forgetKeptDeletions,
  removeContactFromWrapper,
};

/**
 * Returns true if this person belongs in our configuration: as a contact, even a hidden one, or because they
 * are blocked.
 */
function isContactToStoreInWrapper(convo: ConversationModel): boolean {
  return (
    convo.isPrivate() &&
    (convo.isActive() || convo.isBlocked()) &&
    !convo.isMe() &&
    PubKey.validate(convo.id) &&
    convo.id.length === PubKey.PUBKEY_LEN &&
    !PubKey.isBlinded(convo.id)
  );
}

/** Returns true if the entry only exists to keep a stranger or a deleted contact blocked. */
function isOnlyBlocked({ blocked, approved, approvedMe, priority }: Contact): boolean {
  return blocked && !approved && !approvedMe && priority < CONVERSATION_PRIORITIES.default;
}

/** Writes a contact to our configuration. Returns the record that it has written, or tried to write. */
async function insertContactFromDBIntoWrapperAndRefresh(id: string) {
  const convo = ConvoHub.use().get(id);
  if (!convo || !isContactToStoreInWrapper(convo)) return null;
  const contact = makeContactRecord(convo);
  try {
    await ContactsWrapperActions.set(contact);
  } catch (error) {
    log.warn(`ContactsWrapperActions.set of ${id} failed with ${(error as Error).message}`);
  }
  await refreshMappedValue(id);
  if (cachedContacts.has(id) || isMerging) return contact;
  const { deletedAtSeconds } = await ContactsWrapperActions.getTimes(id);
  if (wasUsedAfter(convo, deletedAtSeconds)) {
    // After a merge has deleted a contact, the configuration ignores attempts to add it for a minute.
    // Deleting it once more ends that.
    await removeContactFromWrapper(id);
    await ContactsWrapperActions.set(contact);
    await refreshMappedValue(id);
  }
  return contact;
}

/**
 * Returns true if the chat was deleted and is in use again: somebody has written in it since, or the user has
 * opened it.
 */
export const wasUsedAfter = (convo: ConversationModel, deletedAtSeconds: number): boolean =>
  deletedAtSeconds > 0 && toSeconds(convo.getActiveAt() ?? 0) > deletedAtSeconds;

export function makeContactRecord(convo: ConversationModel) {
  return getContactInfoFromDBValues({
    id: convo.id,
    // Read the attributes directly. The getters prefer the values in our configuration, which are older.
    isApproved: convo.get('isApproved'),
    didApproveMe: convo.get('didApproveMe'),
    isBlocked: convo.isBlocked(),
    priority: convo.isActive() ? (convo.get('priority') ?? 0) : CONVERSATION_PRIORITIES.hidden,
    nickname: convo.get('nickname'),
    displayNameInProfile: convo.get('displayNameInProfile'),
    createdAtSeconds: 0,
    expirationMode: convo.getExpirationMode(),
    expireTimer: convo.getExpireTimer(),
    profileUpdatedSeconds: convo.getProfileUpdatedSeconds(),
    avatarPointer: convo.getAvatarPointer(),
    profileKey: convo.getProfileKeyHex(),
  });
}

async function refreshMappedValue(id: string, duringAppStart = false): Promise<void> {
  let contact: Contact | null;
  try {
    contact = await ContactsWrapperActions.get(id);
  } catch (error) {
    log.warn(`ContactsWrapperActions.get of ${id} failed with ${(error as Error).message}`);
    return;
  }
  const isKnown = cachedContacts.has(id);
  const isHidden = !contact || contact.priority < CONVERSATION_PRIORITIES.default;
  // If the contact is hidden, deleted or new on this device, the chat has no messages left to delete. So mark
  // its last deletion as applied.
  if ((isHidden || !isKnown) && !isMerging) await followDeletion(id);
  const isNews = Boolean(contact) || isKnown;
  if (contact) cachedContacts.set(id, contact);
  else cachedContacts.delete(id);
  if (isNews && !duringAppStart) ConvoHub.use().get(id)?.triggerUIRefresh();
}

/** Marks the deletions of a contact as applied, so that `takeNewDeletions` does not return them. */
async function followDeletion(id: string): Promise<void> {
  followedDeletions.set(id, await ContactsWrapperActions.getTimes(id));
}

interface Deletion {
  id: string;
  /** Messages from before this time have to be deleted. */
  atSeconds: number;
  /** True if the contact was deleted. False if only the chat with the contact was deleted. */
  isOfContact: boolean;
}

/** Returns the deletions that other devices have made since the last call. The first call returns all. */
async function takeNewDeletions(): Promise<Deletion[]> {
  const known = followedDeletions;
  const deletions = await ContactsWrapperActions.getDeletions();
  // Keep the known deletions of contacts that the configuration no longer contains. Otherwise, their deletion
  // would count as new when they are added again.
  followedDeletions = new Map([...known, ...deletions.map(times => [times.id, times] as const)]);
  return deletions.flatMap(({ id, deletedAtSeconds, hiddenAtSeconds }) => {
    const isOfContact = deletedAtSeconds > (known.get(id)?.deletedAtSeconds ?? 0);
    const isOfChat = hiddenAtSeconds > (known.get(id)?.hiddenAtSeconds ?? 0);
    if (!isOfContact && !isOfChat) return [];
    return { id, isOfContact, atSeconds: Math.max(deletedAtSeconds, hiddenAtSeconds) };
  });
}

/**
 * Loads which deletions of contacts this device has applied. Call it at start. If the application ended after
 * a merge and before it had applied a deletion, this deletion counts as new.
 */
async function loadFollowedDeletions(): Promise<void> {
  await takeNewDeletions();
  const kept = Storage.get<Array<[string, ContactTimes]>>(FOLLOWED_BEFORE_MERGE_ITEM);
  if (kept) followedDeletions = new Map(kept);
}

/**
 * Stores which deletions of contacts this device has applied. Call it before a merge. If the application ends
 * right after the merge, the next start can tell which deletions are new, and applies them.
 */
async function keepFollowedDeletions(): Promise<void> {
  isMerging = true;
  if (Storage.get(FOLLOWED_BEFORE_MERGE_ITEM)) return;
  await Storage.put(FOLLOWED_BEFORE_MERGE_ITEM, [...followedDeletions]);
}

/** Call it before the merged changes are applied, and after a merge that has failed. */
function endMerge(): void {
  isMerging = false;
}

async function forgetKeptDeletions(): Promise<void> {
  await Storage.remove(FOLLOWED_BEFORE_MERGE_ITEM);
}

/** Reads all contacts with one call to the worker, and returns them. Does not update the screens. */
async function fillCache(): Promise<Contact[]> {
  const contacts = await ContactsWrapperActions.getAll();
  cachedContacts.clear();
  for (const contact of contacts) cachedContacts.set(contact.id, contact);
  return contacts;
}

async function removeContactFromWrapper(id: string): Promise<void> {
  try {
    await ContactsWrapperActions.erase(id);
  } catch (error) {
    log.warn(`ContactsWrapperActions.erase of ${id} failed with ${(error as Error).message}`);
  }
  await refreshMappedValue(id);
}
