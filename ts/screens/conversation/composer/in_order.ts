/**
 * What is done for one conversation waits for what was begun before it:
 *
 *     const inOrder = makeLines();
 *     await inOrder(conversationId, async () => …);
 */
export function makeLines() {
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
