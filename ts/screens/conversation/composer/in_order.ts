/**
 * Returns a function that runs the tasks of each conversation one after the other:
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
