import { expect, test } from 'vitest';
import { ready } from '../crypto/keys';
import { runSchedule } from '../testing/schedule';

/**
 * SCHEDULES sets how many random histories are tested. SEED is the seed of the first one, for example to
 * repeat a failure.
 */
const count = Number(process.env.SCHEDULES ?? 1000);
const first = Number(process.env.SEED ?? 1);

test('three devices end with the same records, despite lost messages and wrong clocks', async () => {
  await ready;
  const failures: string[] = [];
  for (let seed = first; seed < first + count && failures.length < 5; seed++) {
    try {
      runSchedule(seed);
    } catch (error) {
      failures.push(`SEED=${seed}: ${error instanceof Error ? error.message : error}`);
    }
  }
  expect(failures).toEqual([]);
}, 86_400_000);
