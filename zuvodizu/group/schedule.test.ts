/*
 * Runs the group schedules of consecutive seeds and collects their errors, so that one failing
 * seed does not hide the others.
 */
import { expect, test } from 'vitest';
import { ready } from '../crypto/keys';
import { runGroupSchedule } from '../testing/group_schedule';

/**
 * For example, SEED=42 with SCHEDULES=1 repeats only schedule 42.
 */
const SCHEDULES = Number(process.env.SCHEDULES ?? 100);
const FIRST = Number(process.env.SEED ?? 1);

test('after simultaneous changes by several admins, all members have the current key, and nobody else has it', async () => {
  await ready;
  const failures: string[] = [];
  for (let seed = FIRST; seed < FIRST + SCHEDULES; seed++) {
    try {
      runGroupSchedule(seed);
    } catch (error) {
      failures.push(`schedule ${seed}: ${(error as Error).stack}`);
    }
  }
  // Shows at most three failures.
  expect(failures.slice(0, 3)).toEqual([]);
}, 3_600_000);
