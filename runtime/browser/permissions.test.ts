/*
 * Gives `prepare` a fake browser whose `run` fails once and then succeeds, and counts the queued
 * results that remain.
 */
import { expect, test } from 'vitest';
import type { Browser } from './browser';
import { Permissions } from './permissions';

test('if setting the permissions has failed, tries again when the next window opens', async () => {
  const results = [Promise.reject(new Error('the browser is busy')), Promise.resolve()];
  const browser = { extension: { run: () => results.shift() } } as unknown as Browser;
  const permissions = new Permissions('https://pages.example');
  // The first call takes the rejection, leaving 1; the second takes the success, leaving 0.
  for (const left of [1, 0, 0]) {
    await permissions.prepare(browser);
    expect(results).toHaveLength(left);
  }
});
