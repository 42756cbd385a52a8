/** Joins and leaves communities as our other devices did. */
import type { Community } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { log } from '../../../util/logger';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { OpenGroupUtils } from '../../communities/addresses';
import { getOpenGroupManager } from '../../communities/polling/community_manager';
import { readAfterSaves } from '../../conversations/commit';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { deleteCommunity } from '../../conversations/remove/community';
import { makeCommunityRecord, VessaUtilUserGroups } from '../mirrors/user_groups';
import { applyPriority } from './priority';

const getJoined = () =>
  ConvoHub.use().getConversations().filter(VessaUtilUserGroups.isCommunityToStoreInWrapper);

export async function handleCommunitiesUpdate(): Promise<void> {
  const communities = new Map(
    (await VessaUtilUserGroups.getAllCommunitiesNotCached()).flatMap(withConvoId),
  );
  await leave(getJoined().filter(convo => !communities.has(convo.id)));
  const joined = new Set(getJoined().map(({ id }) => id));
  await join([...communities].flatMap(([id, community]) => (joined.has(id) ? [] : [community])));
  for (const [convoId, { priority }] of communities) {
    await applyPriority(convoId, priority, () =>
      VessaUtilUserGroups.getCommunityByConvoIdNotCached(convoId),
    );
  }
}

/**
 * Returns the community with the id of its conversation. Returns an empty list if its address is invalid,
 * because we can't join it.
 */
function withConvoId(community: Community): Array<[string, Community]> {
  const { baseUrl, roomCasePreserved } = community;
  try {
    return [[OpenGroupUtils.getOpenGroupV2ConversationId(baseUrl, roomCasePreserved), community]];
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

/** Joins these communities in parallel. If one can't be joined, returns without waiting for the others. */
async function join(communities: Community[]): Promise<void> {
  const manager = getOpenGroupManager();
  try {
    await Promise.all(
      communities.map(({ baseUrl, roomCasePreserved, pubkeyHex, fullUrlWithPubkey }) => {
        log.info('joining community with convoId ', fullUrlWithPubkey);
        return manager.attemptConnectionV2OneAtATime(baseUrl, roomCasePreserved, pubkeyHex);
      }),
    );
  } catch (error) {
    const urls = communities.map(({ fullUrlWithPubkey }) => fullUrlWithPubkey);
    log.warn('joining community with failed with one of ', urls, (error as Error).message);
  }
}
