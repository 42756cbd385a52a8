/**
 * Merges two chats with the same person. A chat that began in a community is stored under the person's
 * blinded id. Once we know their account, it moves to the chat with the account.
 */

import { UserUtils } from '../../identity/user';
import { NetworkTime } from '../../network/storage/network_time';
import { tell } from '../../shared/events';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { addCachedBlindedKey, type BlindedIdMapping } from '../communities/blinded_ids';
import { commitStoredMessages } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { buildPrivateProfileChangeFromSwarmDataMessage } from '../profiles/build_changes';
import { applyProfile } from '../receiving/apply_profile';
import { wasDeletedSince } from '../receiving/content/drop_rules';
import type { ConversationModel } from './conversation';
import { updateLastMessage } from './last_message';
import { ConvoHub } from './registry';
import { deleteBlindedContact } from './remove/private_chat';
import { flushUIRefresh } from './ui_refresh';
import { refreshInMemoryDetails } from './unread_details';

const MESSAGES_AT_ONCE = 500;

/**
 * Stores which account a blinded id belongs to, and merges our chats with both. From now on, names, searches
 * and chats use the account. Everything that proves that both are one person calls this. `provedAt` is the time
 * of the message that has proved it.
 */
export async function learnAccount(mapping: BlindedIdMapping, provedAt?: number): Promise<void> {
  await addCachedBlindedKey(mapping);
  // Create this conversation even if there is no chat with the blinded id: the screens use it to show the
  // member in communities.
  const member = await ConvoHub.use().getOrCreateAndWait(mapping.blindedId, 'private');
  const account = await ConvoHub.use().getOrCreateAndWait(mapping.realVessaId, 'private');
  if (isBlindedChat(member)) await account.queueJob(() => mergeChat(member, account, provedAt));
  else await takeOverProfile(member, account);
  member.triggerUIRefresh();
}

/** Returns true for a visible chat with the blinded id of a community member. */
export const isBlindedChat = (convo: ConversationModel): boolean =>
  convo.isPrivateAndBlinded() && convo.isActive() && !convo.isHidden();

/**
 * Moves messages and settings from the chat of the blinded id, `member`, to that of the account. Call it in a
 * job of the account's chat.
 */
async function mergeChat(
  member: ConversationModel,
  account: ConversationModel,
  provedAt = NetworkTime.now(),
): Promise<void> {
  // Another call may have merged them in the meantime.
  if (!isBlindedChat(member)) return;
  // If another device merged the chats while this one was off, and then deleted the result, delete it here, too.
  if (await wasDeletedSince(account.id, Math.max(provedAt, member.getActiveAt() ?? 0))) {
    await deleteBlindedContact(member.id);
    return;
  }
  log.info(
    `We just found out ${ed25519Str(account.id)} matches some blinded conversations. Merging them together: ${ed25519Str(member.id)}`,
  );
  await takeOverProfile(member, account);
  await takeOverSettings(member, account);
  // Use the queue of the old chat, so that messages which are being stored there are moved, too.
  await member.queueJob(() => moveMessages(member.id, account.id));
  // Update the screens now: if the old chat is open, they switch to the new one and need its name.
  flushUIRefresh();
  tell('chatMerged', { from: member.id, to: account.id });
  // Hides the old chat from lists and searches.
  member.setActiveAt(0);
  // Also move messages that were stored while the screens still showed the old chat.
  await member.queueJob(() => moveMessages(member.id, account.id));
  await deleteBlindedContact(member.id);
  flushUIRefresh();
  await refreshInMemoryDetails(account);
  updateLastMessage(account);
}

/** Copies the profile of the blinded id to the account if it is newer, or if the account has no name yet. */
async function takeOverProfile(
  member: ConversationModel,
  account: ConversationModel,
): Promise<void> {
  const isNewer = member.getProfileUpdatedSeconds() > account.getProfileUpdatedSeconds();
  if (!isNewer && account.getRealVessaUsername()) return;
  const dataMessage = member.getPrivateProfileDetails().toProtobufDetails();
  await applyProfile(() =>
    buildPrivateProfileChangeFromSwarmDataMessage({ convo: account, dataMessage }),
  );
}

async function takeOverSettings(
  member: ConversationModel,
  account: ConversationModel,
): Promise<void> {
  account.noteActivity(member.getActiveAt() ?? 0);
  if (member.isApproved()) await account.setIsApproved(true, false);
  if (!member.isHidden()) await account.unhideIfNeeded(false);
  if (member.isPinned()) await account.setPriorityFromWrapper(member.getPriority(), false);
  if (member.isMarkedUnread()) await account.markAsUnread(true, false);
  if (account.getNotificationsFor() === 'all') {
    await account.setNotificationsFor(member.getNotificationsFor(), false);
  }
  await account.commit();
}

/** Moves all messages. Any that remained would be deleted together with the old chat. */
async function moveMessages(from: string, to: string): Promise<void> {
  for (;;) {
    const messages = await StoredMessages.getLastMessagesByConversation({
      conversationId: from,
      limit: MESSAGES_AT_ONCE,
      skipTimerInit: true,
    });
    if (messages.length === 0) return;
    for (const message of messages) {
      const isOurs = UserUtils.isUsFromCache(message.getSource() ?? to);
      message.set({ conversationId: to, ...(!isOurs && { source: to }) });
    }
    await commitStoredMessages(messages, false);
  }
}
