/*
 * Finds the conversation in the hub and takes one of two paths, for a person or for a group whose
 * id has the 03 prefix. Both block first if asked to, then delete the chat and update the
 * configuration. The steps are awaited one by one, so if blocking fails, the promise rejects and
 * the request is still there.
 */
import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { VessaUtilContact } from '../config_sync/mirrors/contacts';
import { BlockedNumberController } from './blocked_contacts';
import type { ConversationModel } from './conversation';
import { ConvoHub } from './registry';
import { deleteGroup } from './remove/group';
import { delete1o1 } from './remove/private_chat';

/**
 * Declines a message request or a group invitation without telling the other side. Deletes its messages here
 * and on our other devices.
 */
export async function declineConversationWithoutConfirm({
  conversationId,
  alsoBlock,
}: {
  conversationId: string;
  /** For a group, this blocks the person who invited us. */
  alsoBlock: boolean;
}): Promise<void> {
  const convo = ConvoHub.use().get(conversationId);
  // An unknown id, or a conversation of another kind, changes nothing and is only logged.
  if (convo?.isPrivate()) await declinePerson(convo, alsoBlock);
  else if (convo && PubKey.is03Pubkey(conversationId)) {
    await declineGroup(conversationId, convo.getConversationIdOrigin(), alsoBlock);
  } else log.info('No conversation to decline.');
}

async function declinePerson(convo: ConversationModel, alsoBlock: boolean): Promise<void> {
  if (alsoBlock) await BlockedNumberController.block(convo.id);
  await delete1o1(convo.id, { keepMessages: false });
  // Checked after the deletion, against the model as it is then. The contact stays in the
  // configuration if it still belongs there.
  if (!VessaUtilContact.isContactToStoreInWrapper(convo)) {
    await VessaUtilContact.removeContactFromWrapper(convo.id);
  }
}

async function declineGroup(
  groupPk: GroupPubkeyType,
  inviter: string | undefined,
  alsoBlock: boolean,
): Promise<void> {
  // Without a known inviter, or if the origin is itself a group, nobody is blocked, but the
  // invitation is still declined.
  if (alsoBlock && inviter && !PubKey.is03Pubkey(inviter)) {
    await BlockedNumberController.block(inviter);
  }
  // Comes before the deletion: if declining fails, the group remains here and can be declined
  // again.
  await UserGroupsWrapperActions.declineGroup(groupPk);
  await deleteGroup(groupPk, { deletionType: 'doNotKeep', clearFetchedHashes: false });
}
