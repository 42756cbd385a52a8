/** Failures counted against nodes and paths. A new pool starts without any. */

/** By the node's Ed25519 key. */
export const snodeFailureCount = new Map<string, number>();

/** By the Ed25519 key of the path's guard. */
export const pathFailureCount = new Map<string, number>();

/** By the guard's key, the node that its path did not reach, until the path brings an answer again. */
export const unreachedNodes = new Map<string, string>();

/** By the guard's key, how many answers in a row have been of no use, though each alone blames nobody. */
export const uselessAnswers = new Map<string, number>();

export function resetSnodeFailureCount(): void {
  snodeFailureCount.clear();
}

export function resetPathFailureCount(): void {
  pathFailureCount.clear();
  unreachedNodes.clear();
  uselessAnswers.clear();
}

/** Whatever went wrong on the way, it brings answers again. */
export function restoreTrustInPath(guardKey: string): void {
  unreachedNodes.delete(guardKey);
  uselessAnswers.delete(guardKey);
}

/** Gives the new count. Nothing waits in between, so that no failure is lost. */
export function countFailure(counts: Map<string, number>, key: string): number {
  const count = (counts.get(key) ?? 0) + 1;
  counts.set(key, count);
  return count;
}
