/**
 * Deletes the chat with a person. The conversation stays in the database, but hidden. If the contact is
 * deleted as well, the person is a stranger again.
 */
import { tell } from '../../../shared/events';
import { PubKey } from '../../../shared/pub_key';
import { VessaUtilContact } from '../../config_sync/mirrors/contacts';
import { VessaUtilConvoInfoVolatile } from '../../config_sync/mirrors/convo_info_volatile';
import { noteClearing } from '../cleared_times';
import type { ConversationModel } from '../conversation';
import { ConvoHub } from '../registry';
import { deleteConvoInitialChecks, type KeepUnsent } from './shared_steps';

interface Deletion extends KeepUnsent {
  justHidePrivate?: boolean;
  keepMessages: boolean;
}

export async function delete1o1(
  id: string,
  { justHidePrivate = true, keepMessages, keepUnsent = false }: Deletion,
): Promise<void> {
  const contact = ConvoHub.use().get(id);
  const isForgotten = !justHidePrivate && Boolean(contact?.isPrivate()) && !contact?.isMe();
  // Reset the contact before clearing the chat. Otherwise clearing would save the contact once more, and our
  // other devices would see a second, later deletion.
  if (contact && isForgotten) await resetContact(contact);
  // Our configuration stores when a chat was deleted, but not for blinded ids. So store that on this device.
  if (contact?.isPrivateAndBlinded()) await noteClearing(id);
  const convo = await deleteConvoInitialChecks(id, '1o1', keepMessages);
  if (!convo?.isPrivate()) return;
  if (!keepMessages && !keepUnsent) tell('chatDeleted', id);
  if (isForgotten) await removeContact(convo);
  else await convo.setHidden();
}

export async function deleteBlindedContact(blindedId: string): Promise<void> {
  if (!PubKey.isBlinded(blindedId)) {
    throw new Error('deleteBlindedContact allow accepts blinded id');
  }
  await delete1o1(blindedId, { keepMessages: false });
}

/**
 * Resets the preview in the chat list and everything that the user has set for a contact, except for a block.
 * The caller must save the conversation.
 */
export async function resetContact(convo: ConversationModel): Promise<void> {
  tell('contactDeleted', convo.id);
  await convo.setHidden(false);
  await convo.setIsApproved(false, false);
  await convo.setDidApproveMe(false, false);
  await convo.setNickname(null, false);
  await convo.markAsUnread(false, false);
  convo.setIsTrustedForAttachmentDownload(false);
  await convo.setNotificationsFor('all', false);
  convo.setExpirationArgs({ mode: 'off', expireTimer: 0 });
  convo.setActiveAt(0);
  convo.setLastMessage(null);
  convo.setLastMessageStatus(undefined);
  convo.setLastMessageInteraction(null);
}

/**
 * Removes a contact from our configuration. The entry of a blocked contact stays, but contains only the
 * block. Our other devices treat it as a deleted contact.
 */
async function removeContact(convo: ConversationModel): Promise<void> {
  await convo.commit();
  if (!PubKey.is05Pubkey(convo.id)) return;
  if (!convo.isBlocked()) await VessaUtilContact.removeContactFromWrapper(convo.id);
  await VessaUtilConvoInfoVolatile.removeContactFromWrapper(convo.id);
}
