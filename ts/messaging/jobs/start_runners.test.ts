/*
 * Makes the read of one stored job list throw and checks what remains usable: both start functions
 * reject, the runners other than `groupWorkRunner` are started, and a group change made afterwards
 * rejects as well.
 */
import { expect, test, vi } from 'vitest';
import { Data } from '../../data/data';
import { share } from '../../util/testing/share';
import { startConversations } from '../testing/start_conversations';
import { guardGroupWork } from './group_work';
import { runners } from './runner';
import { startGroupJobRunners, startJobRunners } from './start_runners';

share(startConversations, 'end');

test('if the stored jobs of one type cannot be read, runs those of all other types, and changing a group fails instead of waiting forever', async () => {
  // Bound before the spy replaces the method. Otherwise the mock would call itself for the other
  // ids.
  const read = Data.getItemById.bind(Data);
  vi.spyOn(Data, 'getItemById').mockImplementation(async id => {
    if (id === 'jobRunner-GroupWorkJob') throw new Error('the database is damaged');
    return read(id);
  });
  await expect(startJobRunners(Promise.resolve())).rejects.toThrow('damaged');
  await expect(startGroupJobRunners()).rejects.toThrow('initlized');
  // Only the runner whose read failed is left out.
  const { groupWorkRunner, ...others } = runners;
  expect(Object.values(others).every(runner => runner.isStarted())).toBe(true);

  const groupPk = `03${'a'.repeat(64)}` as const;
  const leaving = guardGroupWork({ kind: 'leave', groupPk }, async () => {});
  await expect(leaving).rejects.toThrow('initlized');
});
