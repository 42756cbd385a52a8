/** Background work that the page finishes before it closes. */
const unfinished = new Set<Promise<unknown>>();

export async function finishBeforeClosing<Result>(work: Promise<Result>): Promise<Result> {
  unfinished.add(work);
  try {
    return await work;
  } finally {
    unfinished.delete(work);
  }
}

/**
 * Waits until all work of `finishBeforeClosing` has ended, including work that begins while this function
 * waits. Never rejects.
 */
export async function waitForUnfinishedWork(): Promise<void> {
  while (unfinished.size > 0) await Promise.allSettled(unfinished);
}
