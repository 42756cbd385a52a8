/*
 * Runs the two expiry jobs against a test network and compares the expiry stored here with the one
 * on the swarm. A friend's message arrives through `receive`, is read here or on a simulated other
 * device, and then the jobs are run directly, without waiting for their runners. The tests share
 * one connection and its faults, so their order matters: the first leaves a fault behind that the
 * second clears, and the last replaces a runner.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { PellamService } from '../../../protos';
import { SwarmDeletion } from '../../network/storage/delete_from_swarm';
import { expireMessagesOnSnode } from '../../network/storage/expire_request';
import { getExpiriesFromSnode } from '../../network/storage/get_expiries_request';
import { NetworkTime } from '../../network/storage/network_time';
import type { PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { markMessageReadNoCommit } from '../messages/mark_read';
import { StoredMessages } from '../messages/stored_messages';
import { connectMessenger } from '../testing/connect_messenger';
import { RunJobResult } from './job';
import { FetchMsgExpirySwarm, UpdateMsgExpirySwarm } from './message_expiry';
import { PersistedJobRunner, runners } from './runner';

/**
 * In seconds, as messages carry it. The comparisons below need milliseconds: 600 * 1000 = 600,000,
 * which is ten minutes.
 */
const TIMER = 600;

let page: Awaited<ReturnType<typeof connectMessenger>>;
let friend: string;

beforeAll(async () => {
  page = await connectMessenger();
  friend = await page.makeId(2);
  // Queueing an expiry job waits for `runner.loaded`. The fetch job in the first test queues an
  // update job, so it could not finish if the runners had not loaded.
  for (const runner of [runners.updateMsgExpiryRunner, runners.fetchSwarmMsgExpiryRunner]) {
    await runner.loadJobsFromDb({});
  }
});
afterAll(() => page.end());

/**
 * Delivers a message from the friend and returns the stored copy, found by its sent time. `age` in
 * milliseconds moves both the sending and the storing into the past, so the swarm's own time limit
 * is nearer.
 */
async function receive(body: string, age = 0) {
  const [sentAt] = await page.send(2, [
    {
      dataMessage: { body },
      expirationType: PellamService.Content.ExpirationType.DELETE_AFTER_READ,
      expirationTimer: TIMER,
      sentAt: Date.now() - age,
      storedAt: Date.now() - age,
    },
  ]);
  await page.poll();
  const { messages } = await StoredMessages.getMessagesByConversation(friend);
  return messages.find(message => message.getSentAt() === sentAt)!;
}

async function getSwarmExpiry(messageHash: string): Promise<number> {
  const [{ fetchedExpiry }] = await getExpiriesFromSnode({ messagesHashes: [messageHash] });
  return fetchedExpiry;
}

test('a delete-after-read message that another device has read expires at the same time here and on our swarm', async () => {
  const message = await receive('Burn this');
  const msgIds = [message.id];
  const fetch = () => new FetchMsgExpirySwarm.FetchMsgExpirySwarmJob({ msgIds }).runJob();
  const update = () => new UpdateMsgExpirySwarm.UpdateMsgExpirySwarmJob({ msgIds }).runJob();
  // Reads the message anew each time, because the jobs change the stored copy. Returns 0 if the
  // message is gone or has no expiry.
  const getEnd = async () => (await StoredMessages.getMessageById(message.id))?.getExpiresAt() ?? 0;

  // Another device has read the message, but failed to shorten its expiry on the swarm.
  const readAt = NetworkTime.now();
  expect(await fetch()).toBe(RunJobResult.Success);
  const end = await getEnd();
  // The swarm's expiry is later than a timer started now would allow, so the job uses its own
  // current time plus 600,000 ms. That time lies between `readAt` and the present, hence a range
  // instead of an exact value.
  expect(end).toBeGreaterThanOrEqual(readAt + TIMER * DURATION.SECONDS);
  expect(end).toBeLessThanOrEqual(NetworkTime.now() + TIMER * DURATION.SECONDS);
  // The late expiry also has to be shortened on the swarm, so the fetch job has queued an update
  // for the same message.
  expect(runners.updateMsgExpiryRunner.getScheduledJobs()).toMatchObject([{ msgIds }]);
  await update();
  expect(await getSwarmExpiry(message.getMessageHash()!)).toBe(end);

  // Another device has read this message earlier.
  const earlier = end - 1000;
  await expireMessagesOnSnode(
    [{ messageHash: message.getMessageHash()!, expireTimerMs: 0, readAt: earlier }],
    { shortenOrExtend: 'shorten' },
  );
  // The countdown already runs here, but the fetched expiry is not late: it is 1000 ms before
  // `end`. The job therefore takes it over, and the message expires sooner.
  await fetch();
  expect(await getEnd()).toBe(earlier);

  // The message has expired on the swarm.
  page.network.faults.add({ on: 'get_expiries', change: body => ({ ...body, expiries: {} }) });
  await fetch();
  expect(await StoredMessages.getMessageById(message.id)).toBeNull();
});

test('a delete-after-read message that is read when the swarm is about to delete it, or has deleted it, gets its full timer', async () => {
  page.network.faults.clear();
  const limit = 14 * DURATION.DAYS;
  // Leaves five minutes until the limit of 14 days, less than the ten minutes of the timer.
  const almostGone = await receive('Read me', limit - 5 * DURATION.MINUTES);
  const gone = await receive('Read me, too');
  const call = await receive('A missed call');
  gone.set({ sent_at: Date.now() - limit });
  call.set({ sent_at: Date.now() - 5 * DURATION.MINUTES, callNotificationType: 'missed-call' });
  const hashes = [gone, call].map(message => message.getMessageHash()!);
  await SwarmDeletion.networkDeleteMessageOurSwarm(new Set(hashes), page.us as PubkeyType);
  const messages = [almostGone, gone, call];
  const readAt = NetworkTime.now();
  // All three get the same `readAt`, so their expected ends are identical. The jobs load messages
  // by ID, so each change must be committed first.
  for (const message of messages) {
    markMessageReadNoCommit(message, readAt);
    await message.commit();
  }
  const msgIds = messages.map(({ id }) => id);
  await new UpdateMsgExpirySwarm.UpdateMsgExpirySwarmJob({ msgIds }).runJob();
  await new FetchMsgExpirySwarm.FetchMsgExpirySwarmJob({ msgIds }).runJob();
  const ends = (await StoredMessages.getMessagesById(msgIds)).map(one => one.getExpiresAt());
  const end = readAt + TIMER * DURATION.SECONDS;
  expect(ends).toEqual([end, end, end]);
});

test('queues a job for a message that was read while the jobs of the last run were being loaded', async () => {
  const runner = new PersistedJobRunner('UpdateMsgExpirySwarmJob');
  runners.updateMsgExpiryRunner = runner;
  // Must not be awaited yet: the call waits for the runner to load, which only the next line
  // starts. The runner is looked up during the call, so it had to be replaced before.
  const queued = UpdateMsgExpirySwarm.queueNewJobIfNeeded(['early']);
  await runner.loadJobsFromDb({});
  await queued;
  expect(runner.getScheduledJobs()).toMatchObject([{ msgIds: ['early'] }]);
});
