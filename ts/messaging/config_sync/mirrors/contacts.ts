/** Our contacts as the configuration has them, and the way there for conversations that changed. */
import type { Contact } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { getContactInfoFromDBValues } from '../../../shared/config_records';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ContactsWrapperActions } from '../../../webworker/wrappers/contacts';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';

const cachedContacts = new Map<string, Contact>();

export const VessaUtilContact = {
  isContactToStoreInWrapper,
  insertContactFromDBIntoWrapperAndRefresh,
  refreshMappedValue,
  fillCache,
  getContactCached: (id: string) => cachedContacts.get(id),
  removeContactFromWrapper,
};

/** A hidden contact too. */
function isContactToStoreInWrapper(convo: ConversationModel): boolean {
  return (
    convo.isPrivate() &&
    convo.isActive() &&
    !convo.isMe() &&
    PubKey.validate(convo.id) &&
    convo.id.length === PubKey.PUBKEY_LEN &&
    !PubKey.isBlinded(convo.id)
  );
}

/** The record that was written, or that could not be written. */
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
  return contact;
}

export function makeContactRecord(convo: ConversationModel) {
  return getContactInfoFromDBValues({
    id: convo.id,
    // the attributes, since the getters prefer what the configuration had until now
    isApproved: convo.get('isApproved'),
    didApproveMe: convo.get('didApproveMe'),
    isBlocked: convo.isBlocked(),
    priority: convo.get('priority') ?? 0,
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
  const isNews = Boolean(contact) || cachedContacts.has(id);
  if (contact) cachedContacts.set(id, contact);
  else cachedContacts.delete(id);
  if (isNews && !duringAppStart) ConvoHub.use().get(id)?.triggerUIRefresh();
}

/** With one call, where many may have changed. Gives them all, and refreshes no screen. */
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
