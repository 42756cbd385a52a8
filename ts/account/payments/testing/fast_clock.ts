const now = Date.now;

/** Several processes that begin at the same time agree on it. */
export function makeFastClock(start: number, speed: number): () => number {
  return () => start + (now() - start) * speed;
}
