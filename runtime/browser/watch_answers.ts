const CHECKS_PER_LIMIT = 6;

/**
 * Asks again and again, and reports once when no answer came for the whole limit. It counts its
 * own steps instead of reading the clock, so that a machine that slept does not look like a hang.
 * Returns a function that ends the watch.
 */
export function watchAnswers(
  ask: () => Promise<unknown>,
  limitMs: number,
  report: () => void,
): () => void {
  let stepsWithoutAnswer = 0;
  const timer = setInterval(() => {
    stepsWithoutAnswer++;
    if (stepsWithoutAnswer === 1) askOnce();
    else if (stepsWithoutAnswer > CHECKS_PER_LIMIT) {
      clearInterval(timer);
      report();
    }
  }, limitMs / CHECKS_PER_LIMIT);
  timer.unref();
  return () => clearInterval(timer);

  function askOnce() {
    ask().then(
      () => {
        stepsWithoutAnswer = 0;
      },
      // Whoever fails to answer because it is gone has been reported as gone.
      () => clearInterval(timer),
    );
  }
}
