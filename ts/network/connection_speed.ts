/**
 * Estimates the speed of our connection from the answers that arrive. On a slow one, requests get more time,
 * and ask for less at once.
 */

/** Below this speed, a connection counts as slow. In bytes per millisecond, so 25 are 200 kbit/s. */
const SLOW = 25;
/** In bytes. Shorter answers and uploads are not measured, since they are only a few packets. */
const SHORTEST_MEASURED = 8000;
/** Many connections send ten times as slowly as they receive. The other values limit the result. */
const UPLOAD_SPEED = { share: 1 / 10, least: 4, most: 50 };
/** How much longer an answer may take to begin on a slow connection, because others are still arriving. */
const PATIENCE_WHEN_SLOW = 3;
/** An answer that begins within this time shows for a while that nodes can answer soon. In milliseconds. */
const SOON = { delay: 1000, validFor: 15_000 };

let speed = Infinity;
/** When an answer has last begun soon. */
let soonAt = -Infinity;

export const isConnectionSlow = (): boolean => speed < SLOW;

/** Call it when an answer has arrived. `bytes` are those after its first part, which have taken `ms`. */
export function measureSpeed(bytes: number, ms: number): void {
  if (bytes < SHORTEST_MEASURED) return;
  const measured = bytes / Math.max(ms, 1);
  speed = speed === Infinity ? measured : Math.sqrt(speed * measured);
}

/**
 * Call it when no answer has begun in time. After a long upload, the next one gets more time. After a short one,
 * the connection does not count as slow, because the node may be to blame.
 */
export function countLateAnswer(uploadedBytes: number): void {
  if (uploadedBytes < SHORTEST_MEASURED) return;
  speed = Math.min(speed, SLOW / 2);
}

/** Call it when an answer has begun. `ms` is how long that took. */
export function measureDelay(ms: number): void {
  if (ms < SOON.delay) soonAt = performance.now();
}

/** Returns how long to wait for the beginning of an answer after sending this many bytes. */
export function getAnswerPatience(timeoutMs: number, uploadedBytes: number): number {
  const { share, least, most } = UPLOAD_SPEED;
  const uploadSpeed = Math.min(Math.max(speed * share, least), most);
  // Only long answers show that a connection is fast again, and they are rare. But while other requests are
  // answered soon, a node that doesn't answer a short one has failed.
  const isQuick = performance.now() - soonAt < SOON.validFor && uploadedBytes < SHORTEST_MEASURED;
  const patience = timeoutMs * (isConnectionSlow() && !isQuick ? PATIENCE_WHEN_SLOW : 1);
  return Math.round(patience + uploadedBytes / uploadSpeed);
}
