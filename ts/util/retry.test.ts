import { expect, test } from 'vitest';
import { AbortError, retry } from './retry';

const options = { retries: 3, minTimeout: 1 };

/** Fails with each message in turn, then succeeds. */
function failWith(...messages: string[]) {
  let attempts = 0;
  return {
    attempt: async () => {
      const message = messages[attempts++];
      if (message) throw new TypeError(message);
      return 'done';
    },
    count: () => attempts,
  };
}

test('tries again after any failure, and hands on the most frequent one', async () => {
  const lucky = failWith('a', 'b', 'c');
  expect(await retry(lucky.attempt, options)).toBe('done');
  const unlucky = failWith('a', 'b', 'a', 'c', 'never');
  await expect(retry(unlucky.attempt, options)).rejects.toThrow('a');
  expect(unlucky.count()).toBe(4);
  await expect(retry(failWith('a', 'b', 'c', 'd').attempt, options)).rejects.toThrow('d');
});

test('a final failure ends the innermost loop only', async () => {
  let attempts = 0;
  const giveUp = () => {
    attempts++;
    throw new AbortError('useless');
  };
  const failures: string[] = [];
  const outer = retry(() => retry(giveUp, options), {
    retries: 1,
    minTimeout: 1,
    onFailedAttempt: ({ error, retriesLeft }) => failures.push(`${error.message} ${retriesLeft}`),
  });
  await expect(outer).rejects.toThrow('useless');
  expect(attempts).toBe(2);
  expect(failures).toEqual(['useless 1', 'useless 0']);
});
