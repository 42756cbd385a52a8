/** Polls our own swarm and those of our groups, again and again, as long as the page lives. */
import { UserUtils } from '../../../identity/user';
import { setIsOnlineIfDifferent } from '../../../network/insecure_node_fetch';
import { listen } from '../../../shared/news';
import { PubKey } from '../../../shared/pub_key';
import { DURATION, SWARM_POLLING_TIMEOUT } from '../../../util/constants';
import { log } from '../../../util/logger';
import { sleepFor } from '../../../util/promise';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { ConvoHub } from '../../conversations/registry';
import { answerIfForgotten } from '../../groups/invite_response';
import { notPollingForGroupAsNotInWrapper } from './leave_group';
import { type PollTarget, pollOnceForKey } from './poll_key';
import { getSwarmPollingInstance } from './swarm_poller';

const page = globalThis as { isOnline?: boolean };

/** The pause while a call is being set up: somebody waits for each message. */
const PAUSE_DURING_CALL_SETUP = DURATION.SECONDS;

let hasStarted = false;
let ownPoll: Promise<void> | undefined;
let isCallBeingSetUp = false;
let isHurrying = false;
let nextCycle: ReturnType<typeof setTimeout> | undefined;

/** Once the conversations are loaded and our swarm is known. */
export async function startSwarmPolling(waitForFirstPoll = false): Promise<void> {
  if (hasStarted) return;
  hasStarted = true;
  loadGroupIds();
  if (waitForFirstPoll) await pollForAllKeys();
  else armNextCycle();
}

export function stopSwarmPolling(reason: string): void {
  log.warn('SwarmPolling: stopped swarm polling', reason);
  clearTimeout(nextCycle);
  hasStarted = false;
  getSwarmPollingInstance().forgetGroups();
}

export function loadGroupIds(): void {
  for (const convo of ConvoHub.use().getConversations()) {
    const { id } = convo;
    if (!PubKey.is03Pubkey(id) || convo.isBlocked() || convo.isKickedFromGroup()) continue;
    getSwarmPollingInstance().addGroupId(id, () => answerIfForgotten(id));
  }
}

/** The pause counts from the end of a cycle, so that two never run at once. */
async function pollForAllKeys(): Promise<void> {
  try {
    if (page.isOnline === false) {
      log.error('SwarmPolling: pollForAllKeys: offline');
      setIsOnlineIfDifferent(false);
      return;
    }
    const { toPollDetails, groupsToLeave } = await getPollingDetails();
    await waitForAll(
      groupsToLeave.map(key => notPollingForGroupAsNotInWrapper(key, 'not in wrapper before poll')),
    );
    await waitForAll(toPollDetails.map(pollTarget));
  } catch (error) {
    log.warn('SwarmPolling: pollForAllKeys exception: ', error);
  } finally {
    armNextCycle();
  }
}

listen('callChanged', ({ change }) => {
  isCallBeingSetUp = change !== 'callConnected' && change !== 'endCall';
  if (isCallBeingSetUp && !isHurrying) void hurry();
});

/** Beside the cycle, which waits for groups. */
async function hurry(): Promise<void> {
  isHurrying = true;
  while (isCallBeingSetUp && hasStarted) {
    await waitForAll([pollOurselves()]);
    await sleepFor(PAUSE_DURING_CALL_SETUP);
  }
  isHurrying = false;
}

const pollTarget = (target: PollTarget) =>
  target[1] === 'private' ? pollOurselves() : pollOnceForKey(target);

/** Whoever comes while a poll is under way shares it. */
export function pollOurselves(): Promise<void> {
  ownPoll ??= pollOnceForKey([UserUtils.getOurPubKeyStrFromCache(), 'private']).finally(() => {
    ownPoll = undefined;
  });
  return ownPoll;
}

function armNextCycle(): void {
  clearTimeout(nextCycle);
  if (hasStarted) nextCycle = setTimeout(pollForAllKeys, SWARM_POLLING_TIMEOUT.ACTIVE);
}

/** One that fails keeps no other from its end. */
async function waitForAll(work: Array<Promise<unknown>>): Promise<void> {
  for (const result of await Promise.allSettled(work)) {
    if (result.status === 'rejected') {
      log.warn('SwarmPolling: pollForAllKeys exception: ', result.reason);
    }
  }
}

/** Our configuration tells which groups are still ours. */
async function getPollingDetails(): Promise<{
  toPollDetails: PollTarget[];
  groupsToLeave: string[];
}> {
  const listed = new Map(
    (await UserGroupsWrapperActions.getAllGroups()).map(group => [
      group.pubkeyHex as string,
      group,
    ]),
  );
  const poller = getSwarmPollingInstance();
  const tracked = poller.getTrackedGroups();
  const dueGroups = tracked.filter(entry => {
    const group = listed.get(entry.pubkey.key);
    return group && !group.invitePending && poller.shouldPollByTimeout(entry);
  });
  return {
    toPollDetails: [
      [UserUtils.getOurPubKeyStrFromCache(), 'private'],
      ...dueGroups.map(({ pubkey }): PollTarget => [pubkey.key, 'groupv2']),
    ],
    groupsToLeave: tracked.map(({ pubkey }) => pubkey.key).filter(key => !listed.has(key)),
  };
}
