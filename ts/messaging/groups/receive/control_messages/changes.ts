/**
 * Handles the messages that report changes of a group: adds notices to the timeline, and deletes messages on
 * request. The new name, members and so on arrive separately, with the group's configuration.
 */
import difference from 'lodash/difference.js';
import { PellamService } from '../../../../../protos';
import type { GroupUpdateChange } from '../../../../shared/message_records';
import { type GroupPubkeyType, PubKey, type PubkeyType } from '../../../../shared/pub_key';
import { cleanForeignName } from '../../../../util/foreign_text';
import { log } from '../../../../util/logger';
import type { ConversationModel } from '../../../conversations/conversation';
import { updateExpireTimer } from '../../../disappearing/change_timer';
import type { ExpireUpdate } from '../../../disappearing/rules';
import { deleteOrMarkAsDeletedMessages } from '../../../messages/delete/delete_or_mark';
import { StoredMessages } from '../../../messages/stored_messages';
import { noteEarlyDeletions } from '../../../receiving/early_changes';
import { runAfterReceiving } from '../../../receiving/receiving_work';
import { noteGroupAdmins, wasGroupAdmin } from '../../loaded_groups';
import { ClosedGroup } from '../../notices';
import { verifySig } from './verify_sig';

const { GroupUpdateInfoChangeMessage: InfoChange, GroupUpdateMemberChangeMessage: MemberChange } =
  PellamService;

export interface FromGroup {
  convo: ConversationModel;
  groupPk: GroupPubkeyType;
  author: PubkeyType;
  /** In milliseconds. */
  signatureTimestamp: number;
  orderTime: number;
  expireUpdate: ExpireUpdate | null;
  messageHash: string;
}

export async function handleGroupInfoChangeMessage(
  change: PellamService.IGroupUpdateInfoChangeMessage,
  source: FromGroup,
): Promise<void> {
  const { type, updatedName, updatedExpiration, adminSignature } = change;
  const { convo, author, signatureTimestamp, orderTime, messageHash } = source;
  const text = `INFO_CHANGE${type}${signatureTimestamp}`;
  if (!(await isFromAdmin(text, adminSignature, source))) {
    log.warn('received group info change that is not from an admin. dropping');
    return;
  }
  switch (type) {
    case InfoChange.Type.NAME:
      await addRow({ type: 'name', newName: cleanForeignName(updatedName) }, source);
      break;
    case InfoChange.Type.AVATAR:
      await addRow({ type: 'avatarChange' }, source);
      break;
    case InfoChange.Type.DISAPPEARING_MESSAGES:
      if (!Number.isFinite(updatedExpiration) || Number(updatedExpiration) < 0) break;
      await updateExpireTimer(convo, {
        providedExpireTimer: Number(updatedExpiration),
        providedDisappearingMode: updatedExpiration ? 'deleteAfterSend' : 'off',
        providedSource: author,
        sentAt: orderTime,
        fromCurrentDevice: false,
        fromSync: false,
        fromConfigMessage: false,
        messageHash,
      });
      break;
    default:
      return;
  }
  await raise(source);
}

export async function handleGroupMemberChangeMessage(
  change: PellamService.IGroupUpdateMemberChangeMessage,
  source: FromGroup,
): Promise<void> {
  const { type, memberVessaIds, historyShared, adminSignature } = change;
  const text = `MEMBER_CHANGE${type}${source.signatureTimestamp}`;
  if (!(await isFromAdmin(text, adminSignature, source))) {
    log.warn('received group member change that is not from an admin. dropping');
    return;
  }
  const members = (memberVessaIds ?? []).filter(PubKey.is05Pubkey);
  if (members.length === 0) {
    log.info('returning groupUpdate of member change without associated members...');
    return;
  }
  switch (type) {
    case MemberChange.Type.ADDED:
      await addRow({ type: 'add', added: members, withHistory: Boolean(historyShared) }, source);
      break;
    case MemberChange.Type.REMOVED:
      await addRow({ type: 'kicked', kicked: members }, source);
      break;
    case MemberChange.Type.PROMOTED:
      // They may have left since, so that the list of members doesn't contain them any more.
      noteGroupAdmins(source.groupPk, members);
      await addRow({ type: 'promoted', promoted: members }, source);
      break;
    default:
      return;
  }
  await raise(source);
}

export async function handleGroupUpdateMemberLeftNotificationMessage(
  source: FromGroup,
): Promise<void> {
  await addRow({ type: 'left', left: [source.author] }, source);
  await raise(source);
}

/**
 * A request that an admin has signed deletes the listed messages, and all messages of the listed members. Any
 * other request deletes only those listed messages that its sender has written.
 */
export async function handleGroupUpdateDeleteMemberContentMessage(
  request: PellamService.IGroupUpdateDeleteMemberContentMessage,
  { convo, groupPk, author, signatureTimestamp }: FromGroup,
): Promise<void> {
  const { adminSignature } = request;
  const memberVessaIds = request.memberVessaIds ?? [];
  const messageHashes = request.messageHashes ?? [];
  const isSigned = Boolean(adminSignature?.length);
  const text = ['DELETE_CONTENT', signatureTimestamp, ...memberVessaIds, ...messageHashes].join('');
  if (isSigned && !(await verifySig(text, adminSignature, groupPk))) {
    log.warn('received group member delete content with invalid signature. dropping');
    return;
  }
  const byHash = { groupPk, messageHashes };
  const findOfMembers = async () => {
    const toRemove = memberVessaIds.filter(PubKey.is05Pubkey);
    const ofMembers = { groupPk, toRemove, signatureTimestamp };
    const found = await StoredMessages.findAllMessageFromSendersInConversation(ofMembers);
    // Keep our messages that have not left this device yet. They will be sent later than the admin's request,
    // so the other members will keep them, too.
    return found.filter(message => !message.isBeingSent() || message.mayHaveLeft());
  };
  const find = async () =>
    isSigned
      ? [
          ...(await StoredMessages.findAllMessageHashesInConversation(byHash)),
          ...(await findOfMembers()),
        ]
      : StoredMessages.findAllMessageHashesInConversationMatchingAuthor({ ...byHash, author });
  // Wait for messages that have arrived just before and are still being stored.
  runAfterReceiving(async () => {
    const messages = await find();
    const found = messages.flatMap(message => message.getMessageHash() ?? []);
    const early = difference(messageHashes, found);
    noteEarlyDeletions(groupPk, early, isSigned ? undefined : author);
    await deleteOrMarkAsDeletedMessages({
      conversation: convo,
      messages,
      deletionType: 'markDeletedGlobally',
      actionContextIsUI: false,
    });
  });
}

/**
 * Checks the author as well as the signature, because the signature doesn't cover the whole message. Otherwise
 * any member could send an admin's signature again with another text.
 */
async function isFromAdmin(
  signedText: string,
  signature: Uint8Array | null | undefined,
  { groupPk, author }: FromGroup,
): Promise<boolean> {
  return wasGroupAdmin(groupPk, author) && verifySig(signedText, signature, groupPk);
}

async function addRow(diff: GroupUpdateChange, source: FromGroup): Promise<void> {
  const { convo, author, orderTime, expireUpdate, messageHash } = source;
  await ClosedGroup.addUpdateMessage({
    convo,
    diff,
    sentAt: orderTime,
    expireUpdate,
    received: { sender: author, messageHash },
  });
}

async function raise({ convo, orderTime }: FromGroup): Promise<void> {
  // Use the time of the notice, not the current time, because old notices are fetched again after a
  // promotion.
  convo.noteActivity(orderTime);
  await convo.commit();
}
