const CHECKS_PER_LIMIT = 6;

/**
 * Calls `ask` regularly to check that a page or the browser still answers. Calls `report` once if an answer
 * takes longer than `limitMs`. Returns a function that stops the checks.
 */
export function watchAnswers(
  ask: () => Promise<unknown>,
  limitMs: number,
  report: () => void,
): () => void {
  // Count steps of the timer instead of reading the clock, which goes on while the computer sleeps.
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
      // `ask` only fails if the page or the browser has closed, which is reported elsewhere.
      () => clearInterval(timer),
    );
  }
}
