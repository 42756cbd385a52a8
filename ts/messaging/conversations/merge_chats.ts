/**
 * A chat with a member of a community begins under the id that the community's server gives them. Once we know the
 * member's account, its chat takes over everything, so that nobody has two chats with one person.
 */
import { Data } from '../../data/data';
import { UserUtils } from '../../identity/user';
import { tell } from '../../shared/news';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import {
  addCachedBlindedKey,
  type BlindedIdMapping,
  getKnownAccount,
} from '../communities/blinded_ids';
import { commitStoredMessages } from '../messages/message';
import { buildPrivateProfileChangeFromSwarmDataMessage } from '../profiles/build_changes';
import { applyProfile } from '../receiving/apply_profile';
import type { ConversationModel } from './conversation';
import { updateLastMessage } from './last_message';
import { ConvoHub } from './registry';
import { deleteBlindedContact } from './remove/private_chat';
import { flushUIRefresh } from './ui_refresh';

const MESSAGES_AT_ONCE = 500;

/** Stores whose account a blinded id belongs to. From now on, names, searches and chats lead to the account. */
export async function learnAccount(mapping: BlindedIdMapping): Promise<void> {
  await addCachedBlindedKey(mapping);
  // screens look up members by the ids that communities show
  const member = await ConvoHub.use().getOrCreateAndWait(mapping.blindedId, 'private');
  const account = await ConvoHub.use().getOrCreateAndWait(mapping.realVessaId, 'private');
  if (isOpenChat(member)) await account.queueJob(() => mergeChat(member, account));
  else await takeOverProfile(member, account);
  member.triggerUIRefresh();
}

/** Finishes what the last run has begun. Until then, nothing leads to the messages of these chats. */
export async function mergeKnownChats(): Promise<void> {
  for (const member of ConvoHub.use().getConversations().filter(isOpenChat)) {
    const accountId = getKnownAccount(member.id);
    if (!accountId) continue;
    const account = await ConvoHub.use().getOrCreateAndWait(accountId, 'private');
    await account.queueJob(() => mergeChat(member, account));
  }
}

const isOpenChat = (convo: ConversationModel) =>
  convo.isPrivateAndBlinded() && convo.isActive() && !convo.isHidden();

/** Moves messages and settings from a chat with a blinded id. Call it in the queue of `account`. */
export async function mergeChat(
  member: ConversationModel,
  account: ConversationModel,
): Promise<void> {
  log.info(
    `We just found out ${ed25519Str(account.id)} matches some blinded conversations. Merging them together: ${ed25519Str(member.id)}`,
  );
  await takeOverProfile(member, account);
  await takeOverSettings(member, account);
  // after what is being stored there
  await member.queueJob(() => moveMessages(member.id, account.id));
  // an open chat goes on under the right name
  flushUIRefresh();
  tell('chatMerged', { from: member.id, to: account.id });
  // in no list any more, and in no search
  member.setActiveAt(0);
  await deleteBlindedContact(member.id);
  flushUIRefresh();
  await account.refreshInMemoryDetails();
  updateLastMessage(account);
}

/** The newer profile counts, and later ones are stored with the account only. */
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
  account.setActiveAt(Math.max(account.getActiveAt() ?? 0, member.getActiveAt() ?? 0));
  if (member.isApproved()) await account.setIsApproved(true, false);
  if (!member.isHidden()) await account.unhideIfNeeded(false);
  if (member.isPinned()) await account.setPriorityFromWrapper(member.getPriority(), false);
  if (member.isMarkedUnread()) await account.markAsUnread(true, false);
  if (account.getNotificationsFor() === 'all') {
    account.setNotificationsFor(member.getNotificationsFor());
  }
  await account.commit();
}

/** All of them: those that stay behind are deleted with the blinded chat. */
async function moveMessages(from: string, to: string): Promise<void> {
  for (;;) {
    const messages = await Data.getLastMessagesByConversation({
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
