/**
 * Starts what all tests of a file use before the first test, and ends it after the last one. The second
 * argument is the name of the method that ends it:
 *
 *     const page = share(startConversations, 'end');
 *
 * The object is empty until the start has finished. A `beforeAll` of the test file runs after the start.
 */
import { afterAll, afterEach, beforeAll, beforeEach } from 'vitest';

export function share<End extends string, Shared extends Record<End, () => unknown>>(
  start: () => Promise<Shared>,
  end: End,
): Shared {
  const shared = {} as Shared;
  beforeAll(async () => {
    Object.assign(shared, await start());
  });
  afterAll(() => shared[end]());
  return shared;
}

/** Like `share`, but starts everything again for each test. */
export function renew<End extends string, Shared extends Record<End, () => unknown>>(
  start: () => Promise<Shared>,
  end: End,
): Shared {
  const shared = {} as Shared;
  beforeEach(async () => {
    Object.assign(shared, await start());
  });
  afterEach(() => shared[end]());
  return shared;
}
