/** Joins and leaves communities as our other devices did. */
import type { Community } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { networkTimings } from '../../../network/network_timings';
import { isNetworkOnline } from '../../../network/onions/network_status';
import { listen } from '../../../shared/events';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { OpenGroupUtils } from '../../communities/addresses';
import { moveToOurTolvanUrl } from '../../communities/default_server';
import { getOpenGroupManager } from '../../communities/polling/community_manager';
import { readAfterSaves } from '../../conversations/commit';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { deleteCommunity } from '../../conversations/remove/community';
import { makeCommunityRecord, VessaUtilUserGroups } from '../mirrors/user_groups';
import { applyPriority } from './priority';

const getJoined = () =>
  ConvoHub.use().getConversations().filter(VessaUtilUserGroups.isCommunityToStoreInWrapper);

/** The longest pause before we try again to join communities. */
const LONGEST_PAUSE = DURATION.HOURS;

/**
 * The timers for the next attempts to join communities, by conversation id. Each community has its own, so
 * that a dead server does not delay the others.
 */
const nextTries = new Map<string, ReturnType<typeof setTimeout>>();

let wasOnline = isNetworkOnline();
listen('networkStatusChanged', ({ isOnline }) => {
  const isBack = isOnline && !wasOnline;
  wasOnline = isOnline;
  if (!isBack || nextTries.size === 0) return;
  handleCommunitiesUpdate().catch(error => {
    log.warn('joining the communities of our other devices failed:', error);
  });
});

/**
 * Follows our configuration after a merge: leaves communities that it no longer contains, joins new ones, and
 * updates the priorities of the others. Doesn't wait until new ones are joined, because their servers may be
 * slow.
 */
export async function handleCommunitiesUpdate(): Promise<void> {
  const communities = new Map(
    (await VessaUtilUserGroups.getAllCommunitiesNotCached()).flatMap(withConvoId),
  );
  await leave(getJoined().filter(convo => !communities.has(convo.id)));
  const joined = new Set(getJoined().map(({ id }) => id));
  for (const [id, community] of communities) if (!joined.has(id)) void join(id, community);
  for (const [id, community] of communities) if (joined.has(id)) await pin(id, community);
}

const pin = (convoId: string, { priority }: Community) =>
  applyPriority(convoId, priority, () =>
    VessaUtilUserGroups.getCommunityByConvoIdNotCached(convoId),
  );

/**
 * Returns a list with the community and the id of its conversation. The list is empty if the address is
 * invalid, because we can't join such a community.
 */
function withConvoId(community: Community): Array<[string, Community]> {
  const { baseUrl, roomCasePreserved } = community;
  try {
    const serverUrl = moveToOurTolvanUrl(baseUrl);
    return [[OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomCasePreserved), community]];
  } catch (error) {
    log.warn('ignoring a community of our configuration:', (error as Error).message);
    return [];
  }
}

async function leave(convos: ConversationModel[]): Promise<void> {
  if (convos.length === 0 || !(await UserGroupsWrapperActions.hasMerged())) return;
  for (const convo of convos) {
    try {
      if (await isStillOurs(convo)) continue;
      log.info('leaving community with convoId ', convo.id);
      await deleteCommunity(convo.id, { keepUnsent: true });
    } catch (error) {
      log.warn(`leaving the community ${convo.id} failed with `, error);
    }
  }
}

/**
 * Returns false if another device has left the community. Our configuration may also lack it because the
 * application ended just after joining it. In that case, adds it there and returns true.
 */
async function isStillOurs(convo: ConversationModel): Promise<boolean> {
  const record = await makeCommunityRecord(convo);
  if (record) {
    await readAfterSaves(convo.id, () =>
      UserGroupsWrapperActions.restoreCommunityByFullUrl(record.fullUrl, record.priority),
    );
  }
  return Boolean(await VessaUtilUserGroups.getCommunityByConvoIdNotCached(convo.id));
}

/** Joins a community. If that fails, tries again after a pause, which grows each time. Never rejects. */
async function join(
  convoId: string,
  community: Community,
  pause = networkTimings.communityJoinPause,
): Promise<void> {
  const isDone = await joinIfListed(convoId, community);
  clearTimeout(nextTries.get(convoId));
  nextTries.delete(convoId);
  if (isDone) return;
  const tryAgain = () => {
    // While we are offline, do nothing. When the network is back, all missing communities are joined.
    if (isNetworkOnline()) void join(convoId, community, Math.min(pause * 2, LONGEST_PAUSE));
  };
  nextTries.set(convoId, setTimeout(tryAgain, pause));
}

/** Joins a community if our configuration still lists it. Returns false if joining has to be tried again. */
async function joinIfListed(convoId: string, community: Community): Promise<boolean> {
  const { baseUrl, roomCasePreserved, pubkeyHex } = community;
  // Call this before the request to the server and again after it: another device of ours may have left the
  // community in the meantime.
  const isListed = async () =>
    (await VessaUtilUserGroups.findEntriesOfCommunity(convoId)).length > 0;
  try {
    if (!(await isListed())) return true;
    log.info('joining community with convoId ', convoId);
    const manager = getOpenGroupManager();
    await manager.attemptConnectionV2OneAtATime(baseUrl, roomCasePreserved, pubkeyHex, isListed);
    await pin(convoId, community);
  } catch (error) {
    log.warn(`joining the community ${convoId} failed with `, (error as Error).message);
  }
  return Boolean(ConvoHub.use().get(convoId)?.isActive());
}
