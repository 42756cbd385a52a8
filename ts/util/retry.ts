import { log } from './logger';
import { sleepFor } from './promise';

/** Throw this error to make `retry` give up. */
export class AbortError extends Error {
  readonly originalError: Error;

  constructor(reason: string | Error) {
    const originalError = typeof reason === 'string' ? new Error(reason) : reason;
    super(originalError.message);
    this.originalError = originalError;
  }
}
AbortError.prototype.name = 'AbortError';

interface RetryOptions {
  /** What is attempted, for log lines: "[name] attempt #1 failed …". */
  name: string;
  /** The number of attempts after the first. */
  retries: number;
  /** The pause before the first retry, in milliseconds. Each further pause is `factor` times as long. */
  minTimeout: number;
  factor?: number;
  maxTimeout?: number;
}

/**
 * Runs `attempt` until it succeeds or throws an `AbortError`. After the last failure throws the most frequent
 * error, since the last one may only be a consequence of it.
 */
export async function retry<T>(
  attempt: (attemptNumber: number) => T | Promise<T>,
  { name, retries, minTimeout, factor = 2, maxTimeout = Number.POSITIVE_INFINITY }: RetryOptions,
): Promise<T> {
  const failures: Error[] = [];
  for (let attemptNumber = 1; ; attemptNumber++) {
    try {
      return await attempt(attemptNumber);
    } catch (thrown) {
      // Throw a plain error, so that an outer retry loop goes on.
      if (thrown instanceof AbortError) throw thrown.originalError;
      const error = thrown instanceof Error ? thrown : new Error(String(thrown));
      failures.push(error);
      const retriesLeft = retries + 1 - attemptNumber;
      log.warn(
        `${name} attempt #${attemptNumber} failed. ${retriesLeft} retries left... Error: ${error.message}`,
      );
      if (retriesLeft <= 0) throw findMostFrequent(failures);
    }
    await sleepFor(Math.min(minTimeout * factor ** (attemptNumber - 1), maxTimeout));
  }
}

/**
 * Runs `task` until it returns a truthy value. Resolves to the last value if all attempts have failed. Unlike
 * `retry`, it does not catch errors.
 */
export async function repeatUntilTrue<T>(
  task: () => Promise<T>,
  { attempts, pause }: { attempts: number; pause: number },
): Promise<T> {
  for (let attempt = 1; ; attempt++) {
    const value = await task();
    if (value || attempt === attempts) return value;
    await sleepFor(pause);
  }
}

/** Returns the most frequent error. If several are equally frequent, returns the latest of them. */
function findMostFrequent(failures: Error[]): Error {
  const countOf = ({ message }: Error) =>
    failures.filter(failure => failure.message === message).length;
  return failures.reduce((best, failure) => (countOf(failure) >= countOf(best) ? failure : best));
}
