/** The state of a long action, such as leaving a group. The list of chats shows it, even after a restart. */

import { UserUtils } from '../../identity/user';
import { NetworkTime } from '../../network/storage/network_time';
import {
  ConversationInteractionStatus,
  ConversationInteractionType,
} from '../../shared/conversation_records';
import { READ_MESSAGE_STATE } from '../../shared/message_records';
import { addSingleIncomingMessage } from './add_message';
import type { ConversationModel } from './conversation';
import { ConvoHub } from './registry';

interface Interaction {
  conversationId: string;
  type: ConversationInteractionType;
  status: ConversationInteractionStatus;
}

export async function updateConversationInteractionState({
  conversationId,
  type,
  status,
}: Interaction): Promise<void> {
  const convo = ConvoHub.use().get(conversationId);
  if (!convo) return;
  const stored = convo.getLastMessageInteraction();
  if (stored.type === type && stored.status === status) return;
  convo.setLastMessageInteraction({ type, status });
  await convo.commit();
}

export async function clearConversationInteractionState({
  conversationId,
}: {
  conversationId: string;
}): Promise<void> {
  const convo = ConvoHub.use().get(conversationId);
  if (!convo?.getLastMessageInteraction().type) return;
  convo.setLastMessageInteraction(null);
  await convo.commit();
}

/**
 * Shows that an action has failed: in the list of chats and, except for communities, as a notice in the chat.
 */
export async function saveConversationInteractionErrorAsMessage({
  conversationId,
  interactionType,
}: {
  conversationId: string;
  interactionType: ConversationInteractionType;
}): Promise<void> {
  const convo = ConvoHub.use().get(conversationId);
  if (!convo) return;
  const status = ConversationInteractionStatus.Error;
  await updateConversationInteractionState({ conversationId, type: interactionType, status });
  if (convo.isOpenGroupV2()) return;
  await addSingleIncomingMessage(convo, {
    source: UserUtils.getOurPubKeyStrFromCache(),
    sent_at: NetworkTime.now(),
    interactionNotification: { interactionType, interactionStatus: status },
    unread: READ_MESSAGE_STATE.read,
    expireTimer: 0,
  });
}

/**
 * If the application ended while the user was leaving a conversation, shows that leaving has failed.
 * `idsBeingLeft` are the groups that a job is still leaving. Call it once when the page starts.
 */
export async function failBrokenOffInteractions(idsBeingLeft: ReadonlySet<string>): Promise<void> {
  const brokenOff = ConvoHub.use()
    .getConversations()
    .filter(convo => isInteractionUnderWay(convo) && !idsBeingLeft.has(convo.id));
  for (const convo of brokenOff) {
    await saveConversationInteractionErrorAsMessage({
      conversationId: convo.id,
      interactionType: ConversationInteractionType.Leave,
    });
  }
}

function isInteractionUnderWay(convo: ConversationModel): boolean {
  const { status } = convo.getLastMessageInteraction();
  const { Start, Loading } = ConversationInteractionStatus;
  return status === Start || status === Loading;
}
