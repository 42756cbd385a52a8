/*
 * Tests how often `retry` attempts a task and which error it finally throws, with pauses of a few
 * milliseconds.
 */
import { expect, test } from 'vitest';
import { AbortError, retry } from './retry';

const options = { name: 'test', retries: 3, minTimeout: 1 };

/** Returns an `attempt` that fails with each message in turn, then succeeds. */
function failWith(...messages: string[]) {
  let attempts = 0;
  return {
    attempt: async () => {
      // After the last message this is undefined, so the attempt succeeds.
      const message = messages[attempts++];
      if (message) throw new TypeError(message);
      return 'done';
    },
    count: () => attempts,
  };
}

test('retries after any error, and finally throws the most frequent one', async () => {
  const lucky = failWith('a', 'b', 'c');
  expect(await retry(lucky.attempt, options)).toBe('done');
  const unlucky = failWith('a', 'b', 'a', 'c', 'never');
  // Three retries allow four attempts: "a" failed twice, and "never" is not reached.
  await expect(retry(unlucky.attempt, options)).rejects.toThrow('a');
  expect(unlucky.count()).toBe(4);
  // All messages are equally frequent, so the latest wins.
  await expect(retry(failWith('a', 'b', 'c', 'd').attempt, options)).rejects.toThrow('d');
});

test('an AbortError ends only the innermost of nested retry loops', async () => {
  let attempts = 0;
  const giveUp = () => {
    attempts++;
    throw new AbortError('useless');
  };
  const outer = retry(() => retry(giveUp, options), { ...options, retries: 1 });
  await expect(outer).rejects.toThrow('useless');
  // The inner loop stops after one call each time, but the outer one still makes its single retry.
  expect(attempts).toBe(2);
});
