/**
 * Counts the failures of nodes and onion paths. Each path is identified by the Ed25519 key of its first node,
 * the guard.
 */

/** The failures of each node, by the node's Ed25519 key. */
export const snodeFailureCount = new Map<string, number>();

/** The failures of each path, by the key of its guard. */
export const pathFailureCount = new Map<string, number>();

/**
 * The keys of nodes that a path could not reach, by the key of the path's guard. An entry is removed when the
 * path returns an answer.
 */
export const unreachedNodes = new Map<string, string>();

/** How many answers in a row could not be read, for each path, by the key of its first node (the guard). */
export const uselessAnswers = new Map<string, number>();

export function resetSnodeFailureCount(): void {
  snodeFailureCount.clear();
}

export function resetPathFailureCount(): void {
  pathFailureCount.clear();
  unreachedNodes.clear();
  uselessAnswers.clear();
}

/**
 * Clears the errors that we have noted about a path. Call this when the path has returned a readable answer.
 */
export function restoreTrustInPath(guardKey: string): void {
  unreachedNodes.delete(guardKey);
  uselessAnswers.delete(guardKey);
}

/** Adds a failure and returns the new count. */
export function countFailure(counts: Map<string, number>, key: string): number {
  const count = (counts.get(key) ?? 0) + 1;
  counts.set(key, count);
  return count;
}
