/*
 * Checks how joining the communities in the synced configuration is retried, without waiting for
 * the long pauses. A replaced `setTimeout` collects the retries instead of starting them, and the
 * test runs them by hand. A replaced join function succeeds only for rooms in `answering`, so the
 * test decides when a community responds.
 */
import { expect, test, vi } from 'vitest';
import { networkTimings } from '../../../network/network_timings';
import { publishIsOnline } from '../../../network/onions/network_status';
import type { StartRecord } from '../../../shared/contract';
import type { Deployment } from '../../../shared/deployment';
import { getStartRecord, setStartRecord } from '../../../shared/start_record';
import { share } from '../../../util/testing/share';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { getOpenGroupManager } from '../../communities/polling/community_manager';
import { ConvoHub } from '../../conversations/registry';
import { startConversations } from '../../testing/start_conversations';
import { handleCommunitiesUpdate } from './communities';

/** No other time-out is a multiple of this number. By that, the test recognises the pauses before retries. */
const FIRST_PAUSE = 12_347;

share(startConversations, 'end');

test('retries joining each community after its own, growing pause, and immediately when the network is back', async () => {
  const deployment = { TOLVAN_DOMAIN: 'ours.example', TOLVAN_LEGACY_IP: '' } as Deployment;
  setStartRecord({ ...getStartRecord(), deployment } as StartRecord);
  networkTimings.communityJoinPause = FIRST_PAUSE;
  publishIsOnline(true);
  // Taken before the replacement, which passes all other time-outs on to it.
  const { setTimeout: wait } = globalThis;
  const retries: Array<{ pause: number; run: () => void }> = [];
  vi.spyOn(globalThis, 'setTimeout').mockImplementation(((run: () => void, pause = 0) => {
    // Zero is a multiple of every number, so it needs a check of its own.
    if (pause === 0 || pause % FIRST_PAUSE !== 0) return wait(run, pause);
    // The new length of the list serves as the timer's id.
    return retries.push({ pause, run });
  }) as typeof setTimeout);
  const answering = new Set<string>();
  const join = vi.spyOn(getOpenGroupManager(), 'attemptConnectionV2OneAtATime');
  join.mockImplementation(async (serverUrl, roomId) => {
    // Without a conversation, the attempt counts as failed and leads to a retry.
    if (!answering.has(roomId)) return undefined;
    const convo = await ConvoHub.use().getOrCreateAndWait(`${serverUrl}/${roomId}`, 'group');
    convo.setActiveAt(1);
    return convo;
  });
  const list = async (room: string) => {
    const url = `https://${room}.example/${room}?public_key=${'ab'.repeat(32)}`;
    await UserGroupsWrapperActions.setCommunityByFullUrl(url, 0);
    await handleCommunitiesUpdate();
  };

  await list('dead');
  // Each run fails and brings the next retry, so seven runs lead to eight pauses. Doubling from 1,
  // the eighth is 2^7 = 128 times the first.
  for (let tries = 1; tries < 8; tries++) {
    await expect.poll(() => retries).toHaveLength(tries);
    retries[tries - 1].run();
  }
  await expect.poll(() => retries.map(({ pause }) => pause / FIRST_PAUSE)).toContain(128);
  // Drops the waiting retry too, so that the next check sees only new ones.
  retries.length = 0;

  // The first pause before trying the new community again is short, although that of the dead community has
  // grown.
  await list('busy');
  await expect.poll(() => retries.map(({ pause }) => pause)).toEqual([FIRST_PAUSE, FIRST_PAUSE]);
  answering.add('busy');
  // Loops over a copy, because a run that fails adds to the list.
  for (const { run } of [...retries]) run();
  await expect.poll(() => ConvoHub.use().get('https://busy.example/busy')).toBeDefined();

  answering.add('dead');
  // No collected retry is run from here on, so only the return of the network can cause this join.
  publishIsOnline(false);
  publishIsOnline(true);
  await expect.poll(() => ConvoHub.use().get('https://dead.example/dead')).toBeDefined();
});
