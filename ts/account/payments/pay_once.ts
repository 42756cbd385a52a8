import { type NairaResult, PENDING } from './naira_result';

/** Such as are being made, also out of sight. */
const running = new Set<string>();

/** Whoever makes the same payment again meanwhile has left the first one, and can't see how it ends. */
export async function payOnce(
  name: string,
  pay: () => Promise<NairaResult<string>>,
): Promise<NairaResult<string>> {
  if (running.has(name)) return PENDING;
  running.add(name);
  try {
    return await pay();
  } finally {
    running.delete(name);
  }
}
