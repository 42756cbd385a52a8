/** Chats with people are never removed: they are hidden, or become those of a stranger. */
import { tell } from '../../../shared/news';
import { PubKey } from '../../../shared/pub_key';
import { VessaUtilContact } from '../../config_sync/mirrors/contacts';
import { VessaUtilConvoInfoVolatile } from '../../config_sync/mirrors/convo_info_volatile';
import { BlockedNumberController } from '../blocked_contacts';
import { noteClearing } from '../cleared_times';
import type { ConversationModel } from '../conversation';
import { deleteConvoInitialChecks } from './shared_steps';

export async function delete1o1(
  id: string,
  { justHidePrivate = true, keepMessages }: { justHidePrivate?: boolean; keepMessages: boolean },
): Promise<void> {
  const convo = await deleteConvoInitialChecks(id, '1o1', keepMessages);
  if (!convo?.isPrivate()) return;
  // our configuration does not list these
  if (convo.isPrivateAndBlinded()) await noteClearing(id);
  if (justHidePrivate || convo.isMe()) {
    await convo.setHidden();
  } else {
    await forget(convo);
  }
}

export async function deleteBlindedContact(blindedId: string): Promise<void> {
  if (!PubKey.isBlinded(blindedId)) {
    throw new Error('deleteBlindedContact allow accepts blinded id');
  }
  await delete1o1(blindedId, { keepMessages: false });
}

async function forget(convo: ConversationModel): Promise<void> {
  tell('contactDeleted', convo.id);
  await convo.setHidden(false);
  await convo.setIsApproved(false, false);
  await convo.setDidApproveMe(false, false);
  await convo.setNickname(null, false);
  convo.setActiveAt(0);
  await BlockedNumberController.unblockAll([convo.id]);
  await convo.commit();
  if (PubKey.is05Pubkey(convo.id)) {
    await VessaUtilContact.removeContactFromWrapper(convo.id);
    await VessaUtilConvoInfoVolatile.removeContactFromWrapper(convo.id);
  }
}
