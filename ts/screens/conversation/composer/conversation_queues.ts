/**
 * Returns a function that runs the tasks of each conversation one after the other:
 *
 *     const inOrder = makeConversationQueues();
 *     await inOrder(conversationId, async () => …);
 */
export function makeConversationQueues() {
  const last = new Map<string, Promise<unknown>>();
  return async function inOrder(conversationId: string, run: () => Promise<void>): Promise<void> {
    const running = (last.get(conversationId) ?? Promise.resolve()).then(run);
    last.set(
      conversationId,
      running.catch(() => {}),
    );
    await running;
  };
}
