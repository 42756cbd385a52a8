/**
 * Applies the contacts of our configuration to their conversations. The user may be changing a conversation
 * at the same time. So before changing it, wait until it is saved, and read its contact again.
 */

import chunk from 'lodash/chunk.js';
import type { Contact } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { Data } from '../../../data/data';
import { UserUtils } from '../../../identity/user';
import { NetworkTime } from '../../../network/storage/network_time';
import { CONVERSATION_PRIORITIES } from '../../../shared/conversation_records';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { ed25519Str, toHex } from '../../../util/string';
import { toSeconds } from '../../../util/timestamp';
import { ContactsWrapperActions } from '../../../webworker/wrappers/contacts';
import { BlockedNumberController } from '../../conversations/blocked_contacts';
import { deleteAllMessagesByConvoIdNoConfirmation } from '../../conversations/clear';
import { readAfterSaves } from '../../conversations/commit';
import type { ConversationModel } from '../../conversations/conversation';
import { updateLastMessageNow } from '../../conversations/last_message';
import { getOpenConversationId } from '../../conversations/open_conversation';
import { ConvoHub } from '../../conversations/registry';
import { delete1o1, resetContact } from '../../conversations/remove/private_chat';
import { removeMessagesSentBefore } from '../../conversations/remove_message';
import { AvatarDownload } from '../../jobs/avatar_download';
import { buildPrivateProfileChangeFromContactUpdate } from '../../profiles/build_changes';
import { getContactCached } from '../mirrors/cached_contacts';
import { makeContactRecord, VessaUtilContact, wasUsedAfter } from '../mirrors/contacts';
import { hasOtherPriority } from './priority';
import { hasOtherTimer, setTimerFromConfig } from './timer';

const AT_ONCE = 50;
const DELETED_ELSEWHERE = { justHidePrivate: false, keepMessages: false, keepUnsent: true };

export async function handleContactsUpdate(latestEnvelopeTimestamp?: number): Promise<void> {
  VessaUtilContact.endMerge();
  const contacts = await VessaUtilContact.fillCache();
  await deleteContactsFromDB(getContactsToRemoveFromDB(contacts));
  // If the other device's clock was fast, its deletions are dated too late, and newer messages would be
  // deleted as well. So limit these dates.
  const latestSeconds = toSeconds(latestEnvelopeTimestamp ?? NetworkTime.now());
  const reset: ConversationModel[] = [];
  // A deleted contact or chat may be in use again. Delete only its messages from before the deletion.
  for (const { id, isOfContact, atSeconds } of await VessaUtilContact.takeNewDeletions()) {
    const convo = ConvoHub.use().get(id);
    if (!convo) continue;
    if (isOfContact) {
      await resetContact(convo);
      reset.push(convo);
    }
    await removeMessagesSentBefore(id, Math.min(atSeconds, latestSeconds));
    const contact = getContactCached(id);
    if (contact && contact.priority >= CONVERSATION_PRIORITIES.default) continue;
    // Accepting a request adds a message of ours, too. So a request that was declined before on another device
    // stays accepted.
    const newestOfOurs = await Data.getNewestMessageTimeByType(id, 'outgoing');
    const isInUse = wasUsedAfter(convo, atSeconds) || toSeconds(newestOfOurs) > atSeconds;
    if (contact && !contact.blocked && isInUse) {
      // First save the priority that our configuration contains. Otherwise it would ignore the next change.
      await convo.setPriorityFromWrapper(contact.priority);
      await convo.unhideIfNeeded();
    }
  }
  const us = UserUtils.getOurPubKeyStrFromCache();
  const changed = contacts.filter(contact => {
    const convo = ConvoHub.use().get(contact.id);
    return contact.id !== us && (!convo || differs(convo, contact));
  });
  // A new device gets thousands of contacts. Apply them in batches, so that not all are saved at the same
  // time.
  for (const some of chunk(changed, AT_ONCE)) {
    const ids = some.map(({ id }) => id);
    ConvoHub.use().createMissing(ids, 'private');
    const needPicture = await Promise.all(ids.map(id => applyContact(id, latestEnvelopeTimestamp)));
    await AvatarDownload.addAvatarDownloadJobs(ids.filter((_, index) => needPicture[index]));
  }
  // Saving also writes to our configuration. Before the loop above, it would have reset the contacts there.
  for (const convo of reset) {
    await convo.commit();
    await updateLastMessageNow(convo);
  }
}

/**
 * Returns the chats whose contacts are missing in our configuration. Leaves out the open chat if it is with a
 * stranger, since the user may be reading it.
 */
function getContactsToRemoveFromDB(contacts: Contact[]): ConversationModel[] {
  const listed = new Set(contacts.map(({ id }) => id));
  return ConvoHub.use()
    .getConversations()
    .filter(convo => {
      if (listed.has(convo.id) || !VessaUtilContact.isContactToStoreInWrapper(convo)) return false;
      const isStranger = !convo.isApproved() && !convo.didApproveMe();
      return !isStranger || convo.id !== getOpenConversationId();
    });
}

async function deleteContactsFromDB(convos: ConversationModel[]): Promise<void> {
  if (convos.length === 0 || !(await ContactsWrapperActions.hasMerged())) return;
  for (const convo of convos) {
    try {
      if (await isStillContact(convo)) continue;
      const times = await ContactsWrapperActions.getTimes(convo.id);
      const { deletedAtSeconds, unblockedAtSeconds } = times;
      // Our configuration keeps blocked contacts when they are deleted. So if one is missing, another device
      // has unblocked it, or this device blocked it right after the deletion, while the configuration ignored
      // it.
      const wasUnblocked = deletedAtSeconds === 0 || unblockedAtSeconds > deletedAtSeconds;
      if (convo.isBlocked() && wasUnblocked) {
        await BlockedNumberController.unblockAll([convo.id]);
      }
      if (wasUsedAfter(convo, deletedAtSeconds)) {
        await keepUsedChat(convo, deletedAtSeconds);
        continue;
      }
      // Just after the deletion, the configuration ignores the contact until it is erased.
      if (convo.isBlocked()) await VessaUtilContact.removeContactFromWrapper(convo.id);
      await delete1o1(convo.id, DELETED_ELSEWHERE);
    } catch (error) {
      log.warn(`after merge: deleteContactsFromDB ${ed25519Str(convo.id)} failed with `, error);
    }
  }
}

/**
 * Resets a contact that another device has deleted, but keeps the messages since then, and adds the contact to
 * our configuration again.
 */
async function keepUsedChat(convo: ConversationModel, deletedAtSeconds: number): Promise<void> {
  const { id } = convo;
  const activeAt = convo.getActiveAt() ?? 0;
  await resetContact(convo);
  convo.setActiveAt(activeAt);
  await convo.unhideIfNeeded(false);
  await removeMessagesSentBefore(id, deletedAtSeconds);
  await convo.setIsApproved(await Data.hasConversationOutgoingMessage(id), false);
  await convo.setDidApproveMe((await Data.getMessageCountByType(id, 'incoming')) > 0, false);
  await convo.commit();
}

/**
 * Returns false if another device has deleted the contact. Our configuration may also lack it because the
 * application ended just after adding it. In that case, adds it there and returns true.
 */
async function isStillContact(convo: ConversationModel): Promise<boolean> {
  await readAfterSaves(convo.id, () => ContactsWrapperActions.restore(makeContactRecord(convo)));
  await VessaUtilContact.refreshMappedValue(convo.id);
  return getContactCached(convo.id) !== undefined;
}

/**
 * Returns true if the conversation differs from its contact in our configuration. Compares the stored
 * attributes, because some getters already return the configuration's values.
 */
export function differs(convo: ConversationModel, contact: Contact): boolean {
  return (
    (convo.getNickname() ?? '') !== (contact.nickname ?? '') ||
    hasOtherPriority(convo, contact.priority) ||
    Boolean(convo.get('isApproved')) !== contact.approved ||
    Boolean(convo.get('didApproveMe')) !== contact.approvedMe ||
    hasOtherTimer(convo, getTimer(contact)) ||
    (contact.createdAtSeconds > 0 &&
      convo.isActive() === VessaUtilContact.isOnlyBlocked(contact)) ||
    convo.isBlocked() !== contact.blocked ||
    hasNewerProfile(convo, contact)
  );
}

const getTimer = ({ expirationMode, expirationTimerSeconds }: Contact) => ({
  mode: expirationMode,
  seconds: expirationTimerSeconds,
});

/** Returns true if the contact has a newer name or picture. A newer date alone does not count. */
function hasNewerProfile(convo: ConversationModel, contact: Contact): boolean {
  const time = contact.profileUpdatedSeconds;
  const known = convo.getProfileUpdatedSeconds();
  if (time < known || (time === known && time > 0)) return false;
  const { url, key } = contact.profilePicture;
  const hasPicture = Boolean(url && key);
  return (
    Boolean(contact.name && contact.name !== convo.getRealVessaUsername()) ||
    (convo.getAvatarPointer() ?? '') !== (hasPicture ? url : '') ||
    (convo.getProfileKeyHex() ?? '') !== (hasPicture && key ? toHex(key) : '')
  );
}

/** Reads a contact from our configuration once all changes by the user have reached it. */
async function readContact(id: string): Promise<Contact | undefined> {
  await readAfterSaves(id, () => VessaUtilContact.refreshMappedValue(id));
  return getContactCached(id);
}

/** Applies a contact to its conversation. Resolves to true if there is a new picture to download. */
async function applyContact(id: string, sentAt: number | undefined): Promise<boolean> {
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  const contact = await readContact(id);
  if (!contact || !differs(convo, contact)) return false;
  const isHiddenNow =
    contact.priority < CONVERSATION_PRIORITIES.default && hasOtherPriority(convo, contact.priority);

  await convo.setNickname(contact.nickname, false);
  await convo.setPriorityFromWrapper(contact.priority, false);
  await convo.setIsApproved(contact.approved, false);
  await convo.setDidApproveMe(contact.approvedMe, false);
  if (hasOtherTimer(convo, getTimer(contact))) {
    await setTimerFromConfig(convo, getTimer(contact), sentAt);
  }
  const isDeleted = VessaUtilContact.isOnlyBlocked(contact);
  if (!convo.isActive() && !isDeleted) {
    convo.setActiveAt(contact.createdAtSeconds * DURATION.SECONDS);
  }
  if (isHiddenNow) {
    log.info(
      'contact marked as hidden and was not before. Deleting all messages from that user',
      ed25519Str(id),
    );
    await deleteAllMessagesByConvoIdNoConfirmation(id);
  }
  // Read the contact again: the user may just have blocked or unblocked it.
  const isBlockedNow = (await readContact(id))?.blocked ?? contact.blocked;
  if (convo.isBlocked() !== isBlockedNow) {
    await BlockedNumberController.setBlocked(id, isBlockedNow);
  }
  if (isDeleted && convo.isActive()) {
    await delete1o1(id, DELETED_ELSEWHERE);
  }
  if (!hasNewerProfile(convo, contact)) {
    await convo.commit();
    return false;
  }
  // Applying the profile also commits the changes made above.
  const change = buildPrivateProfileChangeFromContactUpdate({ convo, contact });
  return (await change.applyChangesIfNeeded()).avatarNeedsDownload;
}
