/** How failed network operations are tried again. */
import { sleepFor } from './promise';

/** A failure that another attempt would not mend. */
export class AbortError extends Error {
  readonly originalError: Error;

  constructor(reason: string | Error) {
    const originalError = typeof reason === 'string' ? new Error(reason) : reason;
    super(originalError.message);
    this.originalError = originalError;
  }
}
AbortError.prototype.name = 'AbortError';

export interface FailedAttempt {
  error: Error;
  /** from 1 */
  attemptNumber: number;
  retriesLeft: number;
}

export interface RetryOptions {
  /** so many attempts after the first */
  retries: number;
  /** in milliseconds, before the first retry; each further wait is `factor` times as long */
  minTimeout: number;
  factor?: number;
  maxTimeout?: number;
  onFailedAttempt?: (attempt: FailedAttempt) => void;
}

/**
 * An `AbortError` ends this loop only: what goes on is a plain error with its message, so that a loop
 * around this one may still try something else. When every attempt has failed, the failure that came
 * most often goes on, since the last one may be a mere consequence.
 */
export async function retry<T>(
  attempt: (attemptNumber: number) => T | Promise<T>,
  options: RetryOptions,
): Promise<T> {
  const { retries, minTimeout, factor = 2, maxTimeout = Number.POSITIVE_INFINITY } = options;
  const failures: Error[] = [];
  for (let attemptNumber = 1; ; attemptNumber++) {
    try {
      return await attempt(attemptNumber);
    } catch (thrown) {
      if (thrown instanceof AbortError) throw thrown.originalError;
      const error = thrown instanceof Error ? thrown : new Error(String(thrown));
      failures.push(error);
      const retriesLeft = retries + 1 - attemptNumber;
      options.onFailedAttempt?.({ error, attemptNumber, retriesLeft });
      if (retriesLeft <= 0) throw findMostFrequent(failures);
    }
    await sleepFor(Math.min(minTimeout * factor ** (attemptNumber - 1), maxTimeout));
  }
}

/** The latest of those that came equally often. */
function findMostFrequent(failures: Error[]): Error {
  const countOf = ({ message }: Error) =>
    failures.filter(failure => failure.message === message).length;
  return failures.reduce((best, failure) => (countOf(failure) >= countOf(best) ? failure : best));
}
