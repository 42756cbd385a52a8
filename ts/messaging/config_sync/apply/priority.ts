import { readAfterSaves } from '../../conversations/commit';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';

/**
 * Pins, unpins or hides a conversation like another device did. `read` returns the conversation's entry in
 * our configuration. It is called after pending saves, so that a change of the user on this device is not
 * undone.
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
