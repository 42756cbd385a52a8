import type {
  ConversationInteractionStatus,
  ConversationInteractionType,
} from '../../shared/conversation_records';
import { ConvoHub } from './registry';

interface Interaction {
  conversationId: string;
  type: ConversationInteractionType;
  status: ConversationInteractionStatus;
}

/** Lets the list of chats say how far a long action of the user has come. */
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
