const now = Date.now;

/**
 * Returns a clock that runs `speed` times as fast. Processes that pass the same `start` get the same time.
 */
export function makeFastClock(start: number, speed: number): () => number {
  return () => start + (now() - start) * speed;
}
