/** Joins and leaves communities as our other devices did. */
import type { Community } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { networkTimings } from '../../../network/network_timings';
import { waitForNetwork } from '../../../network/onions/network_status';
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

let pause = 0;
let nextTry: ReturnType<typeof setTimeout> | undefined;

/**
 * Leaves communities and changes their priorities. Joins new ones in the background, because our other
 * changes and messages must not wait for their servers.
 */
export async function handleCommunitiesUpdate(): Promise<void> {
  const communities = new Map(
    (await VessaUtilUserGroups.getAllCommunitiesNotCached()).flatMap(withConvoId),
  );
  await leave(getJoined().filter(convo => !communities.has(convo.id)));
  const joined = new Set(getJoined().map(({ id }) => id));
  void joinAll([...communities].filter(([id]) => !joined.has(id)));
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
      await deleteCommunity(convo.id);
    } catch (error) {
      log.warn(`leaving the community ${convo.id} failed with `, error);
    }
  }
}

/**
 * Returns false if another device has left the community. It may also be missing in the configuration because
 * the application ended just after joining; then it is added.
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

/** Joins these communities in parallel. Tries again later if one can't be joined. Never rejects. */
async function joinAll(communities: Array<[string, Community]>): Promise<void> {
  const areJoined = await Promise.all(communities.map(joinOne));
  clearTimeout(nextTry);
  if (areJoined.every(Boolean)) {
    pause = 0;
    return;
  }
  pause = Math.min(pause * 2 || networkTimings.communityJoinPause, LONGEST_PAUSE);
  nextTry = setTimeout(tryAgain, pause);
}

async function joinOne([convoId, community]: [string, Community]): Promise<boolean> {
  const { baseUrl, roomCasePreserved, pubkeyHex } = community;
  try {
    log.info('joining community with convoId ', convoId);
    const manager = getOpenGroupManager();
    // Another device may leave the room while its server is slow to answer.
    const isListed = async () =>
      (await VessaUtilUserGroups.findEntriesOfCommunity(convoId)).length > 0;
    await manager.attemptConnectionV2OneAtATime(baseUrl, roomCasePreserved, pubkeyHex, isListed);
    await pin(convoId, community);
  } catch (error) {
    log.warn(`joining the community ${convoId} failed with `, (error as Error).message);
  }
  return ConvoHub.use().get(convoId) !== undefined;
}

async function tryAgain(): Promise<void> {
  await waitForNetwork();
  await handleCommunitiesUpdate().catch(error => {
    log.warn('joining the communities of our other devices failed:', error);
  });
}
