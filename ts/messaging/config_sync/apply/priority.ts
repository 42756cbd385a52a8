import { readAfterSaves } from '../../conversations/commit';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';

/**
 * Pins, unpins or hides a conversation like another device did. Waits for pending saves, then calls `read` to
 * get the conversation's entry in our configuration. Otherwise this would undo what the user is changing on
 * this device.
 */
export async function applyPriority(
  convoId: string,
  priority: number,
  read: () => Promise<{ priority: number } | null>,
): Promise<void> {
  const convo = ConvoHub.use().get(convoId);
  if (!convo || !hasOtherPriority(convo, priority)) return;
  const current = await readAfterSaves(convoId, read);
  if (!current || !hasOtherPriority(convo, current.priority)) return;
  await convo.setPriorityFromWrapper(current.priority);
}

export const hasOtherPriority = (convo: ConversationModel, priority: number) =>
  (convo.get('priority') ?? 0) !== priority;
