/**
 * Polls our own swarm and those of our groups until the page closes. Each is polled independently, so that
 * dead nodes of one group do not delay the others.
 */
import { UserUtils } from '../../../identity/user';
import { setIsOnlineIfDifferent } from '../../../network/insecure_node_fetch';
import { listen } from '../../../shared/events';
import { PubKey } from '../../../shared/pub_key';
import { DURATION, SWARM_POLLING_TIMEOUT } from '../../../util/constants';
import { log } from '../../../util/logger';
import { sleepFor } from '../../../util/promise';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { ConvoHub } from '../../conversations/registry';
import { answerIfForgotten } from '../../groups/invite_response';
import { pollOnceForKey } from './poll_key';
import { type GroupPollingEntry, getSwarmPollingInstance } from './swarm_poller';
import { notPollingForGroupAsNotInWrapper } from './unlisted_groups';

const page = globalThis as { isOnline?: boolean };

/** The pause between polls while a call is being set up, when every message is urgent. */
const PAUSE_DURING_CALL_SETUP = DURATION.SECONDS;
/**
 * The longest pause between starting the polls of two groups, in milliseconds. If hundreds started at the
 * same instant, the window would stutter.
 */
const LONGEST_GAP_BETWEEN_GROUPS = 50;

let hasStarted = false;
let ownPoll: Promise<void> | undefined;
let isCallBeingSetUp = false;
let nextOwnPoll: ReturnType<typeof setTimeout> | undefined;
let nextGroupCycle: ReturnType<typeof setTimeout> | undefined;
/** Groups that are being polled, or will be in this cycle. */
const busyGroups = new Set<string>();

/**
 * Starts polling. Call it once `loadGroupIds` has run. With `waitForFirstPoll`, resolves after the first
 * poll.
 */
export async function startSwarmPolling(waitForFirstPoll = false): Promise<void> {
  if (hasStarted) return;
  hasStarted = true;
  if (waitForFirstPoll) {
    await Promise.all([pollOurselvesAndArm(), pollGroupsAndArm()]);
  } else {
    armOwnPoll(SWARM_POLLING_TIMEOUT.ACTIVE);
    armGroupCycle();
  }
}

export function stopSwarmPolling(reason: string): void {
  log.warn('SwarmPolling: stopped swarm polling', reason);
  clearTimeout(nextOwnPoll);
  clearTimeout(nextGroupCycle);
  hasStarted = false;
  getSwarmPollingInstance().forgetGroups();
}

/** Adds our groups to the list of groups that are polled. Call it once the conversations are loaded. */
export function loadGroupIds(): void {
  for (const convo of ConvoHub.use().getConversations()) {
    const { id } = convo;
    if (!PubKey.is03Pubkey(id) || convo.isBlocked()) continue;
    const group = UserGroupsWrapperActions.getCachedGroup(id);
    if (group?.kicked || group?.destroyed) continue;
    getSwarmPollingInstance().addGroupId(id, () => answerIfForgotten(id));
  }
}

listen('callChanged', ({ change }) => {
  isCallBeingSetUp = change !== 'callConnected' && change !== 'endCall';
  if (isCallBeingSetUp) armOwnPoll(0);
});

/** Polls our own swarm, then starts the pause before the next poll. */
async function pollOurselvesAndArm(): Promise<void> {
  if (page.isOnline === false) {
    log.error('SwarmPolling: pollForAllKeys: offline');
    setIsOnlineIfDifferent(false);
  } else {
    await logFailure(pollOurselves());
  }
  armOwnPoll(isCallBeingSetUp ? PAUSE_DURING_CALL_SETUP : SWARM_POLLING_TIMEOUT.ACTIVE);
}

function armOwnPoll(pause: number): void {
  clearTimeout(nextOwnPoll);
  if (hasStarted) nextOwnPoll = setTimeout(pollOurselvesAndArm, pause);
}

/** Polls our own swarm. If a poll is running already, returns the promise of that poll. */
export function pollOurselves(): Promise<void> {
  ownPoll ??= pollOnceForKey([UserUtils.getOurPubKeyStrFromCache(), 'private']).finally(() => {
    ownPoll = undefined;
  });
  return ownPoll;
}

/**
 * Polls the groups that are due, and schedules the next cycle, which does not wait for slow groups. Resolves
 * when all groups of this cycle have been polled.
 */
async function pollGroupsAndArm(): Promise<void> {
  armGroupCycle();
  if (page.isOnline === false) return;
  await logFailure(pollDueGroups());
}

function armGroupCycle(): void {
  clearTimeout(nextGroupCycle);
  if (hasStarted) nextGroupCycle = setTimeout(pollGroupsAndArm, SWARM_POLLING_TIMEOUT.ACTIVE);
}

async function pollDueGroups(): Promise<void> {
  const poller = getSwarmPollingInstance();
  if (poller.getTrackedGroups().length === 0) return;
  // If our configuration no longer lists a group, we have left it on another device.
  const groups = await UserGroupsWrapperActions.getAllGroups();
  const listed = new Map(groups.map(group => [group.pubkeyHex as string, group]));
  const tracked = poller.getTrackedGroups();
  const toLeave = tracked.filter(({ pubkey }) => !listed.has(pubkey.key));
  await Promise.all(
    toLeave.map(({ pubkey }) =>
      logFailure(notPollingForGroupAsNotInWrapper(pubkey.key, 'not in wrapper before poll')),
    ),
  );
  const due = tracked
    .filter(
      ({ pubkey: { key } }) => !busyGroups.has(key) && listed.get(key)?.invitePending === false,
    )
    .map(entry => ({ entry, wait: poller.getTimeToNextPoll(entry) }))
    .filter(({ wait }) => wait < SWARM_POLLING_TIMEOUT.ACTIVE);
  const gap = Math.min(LONGEST_GAP_BETWEEN_GROUPS, SWARM_POLLING_TIMEOUT.ACTIVE / due.length);
  await Promise.all(
    due.map(({ entry, wait }, index) => pollGroupLater(entry, Math.max(wait, index * gap))),
  );
}

async function pollGroupLater({ pubkey: { key } }: GroupPollingEntry, wait: number): Promise<void> {
  busyGroups.add(key);
  try {
    await sleepFor(wait);
    const isTracked = getSwarmPollingInstance()
      .getTrackedGroups()
      .some(({ pubkey }) => pubkey.key === key);
    if (isTracked) await logFailure(pollOnceForKey([key, 'groupv2']));
  } finally {
    busyGroups.delete(key);
  }
}

async function logFailure(work: Promise<unknown>): Promise<void> {
  try {
    await work;
  } catch (error) {
    log.warn('SwarmPolling: pollForAllKeys exception: ', error);
  }
}
