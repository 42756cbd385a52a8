/** Writes communities and groups to our configuration. */
import type { Community } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import {
  getCommunityInfoFromDBValues,
  getLegacyGroupInfoFromDBValues,
} from '../../../shared/config_records';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { moveToOurTolvanUrl } from '../../communities/default_server';
import { OpenGroupData } from '../../communities/rooms';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';

export const VessaUtilUserGroups = {
  isCommunityToStoreInWrapper,
  isLegacyGroupToStoreInWrapper,
  isGroupToStoreInWrapper,
  isUserGroupToStoreInWrapper,
  isLegacyGroupToRemoveFromDBIfNotInWrapper: (convo: ConversationModel) =>
    convo.isGroup() && !convo.isOpenGroupV2() && convo.id.startsWith('05'),
  insertGroupsFromDBIntoWrapperAndRefresh,
  getUserGroupTypes: () => ['Community', 'LegacyGroup', 'Group'] as const,
  /** The id of the conversation is the community's address without the server's key. */
  getCommunityByConvoIdNotCached: (convoId: string) =>
    UserGroupsWrapperActions.getCommunityByFullUrl(convoId),
  getAllCommunitiesNotCached: () => UserGroupsWrapperActions.getAllCommunities(),
  findEntriesOfCommunity,
  removeCommunityFromWrapper,
};

function isCommunityToStoreInWrapper(convo: ConversationModel): boolean {
  return convo.isGroup() && convo.isOpenGroupV2() && convo.isActive();
}

function isLegacyGroupToStoreInWrapper(convo: ConversationModel): boolean {
  return convo.isGroup() && PubKey.is05Pubkey(convo.id) && convo.isActive();
}

function isGroupToStoreInWrapper(convo: ConversationModel): boolean {
  return convo.isGroup() && PubKey.is03Pubkey(convo.id) && convo.isActive();
}

function isUserGroupToStoreInWrapper(convo: ConversationModel): boolean {
  return (
    isCommunityToStoreInWrapper(convo) ||
    isLegacyGroupToStoreInWrapper(convo) ||
    isGroupToStoreInWrapper(convo)
  );
}

/**
 * Writes a group or community to our configuration. Returns the written record of a community or a legacy
 * group, else null.
 */
async function insertGroupsFromDBIntoWrapperAndRefresh(convoId: string) {
  const convo = ConvoHub.use().get(convoId);
  if (!convo || !isUserGroupToStoreInWrapper(convo)) return null;
  if (isCommunityToStoreInWrapper(convo)) return writeCommunity(convo);
  return isGroupToStoreInWrapper(convo) ? writeGroup(convo) : writeLegacyGroup(convo);
}

/** Returns the entry of a community for our configuration, or null if the community's room is not known. */
export async function makeCommunityRecord(convo: ConversationModel) {
  const room = OpenGroupData.getV2OpenGroupRoomByRoomId(convo.toOpenGroupV2());
  if (!room) return null;
  const { serverUrl, roomId, serverPublicKey } = room;
  return getCommunityInfoFromDBValues({
    priority: convo.get('priority'),
    fullUrl: await UserGroupsWrapperActions.buildFullUrlFromDetails(
      serverUrl,
      roomId,
      serverPublicKey,
    ),
  });
}

async function writeCommunity(convo: ConversationModel) {
  const community = await makeCommunityRecord(convo);
  if (!community) return null;
  const write = () =>
    UserGroupsWrapperActions.setCommunityByFullUrl(community.fullUrl, community.priority);
  return (await hasSucceeded(convo, write)) ? community : null;
}

async function writeLegacyGroup(convo: ConversationModel) {
  const group = getLegacyGroupInfoFromDBValues({
    id: convo.id,
    priority: convo.get('priority'),
    members: convo.getMembers(),
    groupAdmins: convo.getGroupAdmins(),
    displayNameInProfile: convo.getRealVessaUsername(),
    expirationMode: convo.getExpirationMode(),
    expireTimer: convo.getExpireTimer(),
    encPubkeyHex: '',
    encSeckeyHex: '',
    lastJoinedTimestamp: convo.getLastJoinedTimestamp(),
  });
  const write = () => UserGroupsWrapperActions.setLegacyGroup(group);
  return (await hasSucceeded(convo, write)) ? group : null;
}

/**
 * Writes to our configuration whether a group is pinned or hidden. The fields that are `null` here keep their
 * values in the configuration.
 */
async function writeGroup(convo: ConversationModel): Promise<null> {
  const group = {
    pubkeyHex: convo.id,
    priority: convo.getPriority(),
    authData: null,
    invitePending: null,
    disappearingTimerSeconds: null,
    joinedAtSeconds: null,
    name: null,
    secretKey: null,
  };
  await hasSucceeded(convo, () => UserGroupsWrapperActions.setGroup(group));
  return null;
}

async function hasSucceeded(
  convo: ConversationModel,
  write: () => Promise<unknown>,
): Promise<boolean> {
  try {
    await write();
    return true;
  } catch (error) {
    const { message } = error as Error;
    log.warn(`UserGroupsWrapperActions.set of ${convo.id} failed with ${message}`);
    return false;
  }
}

/**
 * Returns all entries of a community. There may be several, because other devices may have stored Zelto's
 * community server under a former address.
 */
async function findEntriesOfCommunity(convoId: string): Promise<Community[]> {
  const isMeant = ({ baseUrl, roomCasePreserved }: Community) =>
    `${moveToOurTolvanUrl(baseUrl)}/${roomCasePreserved}`.toLowerCase() === convoId.toLowerCase();
  return (await UserGroupsWrapperActions.getAllCommunities()).filter(isMeant);
}

async function removeCommunityFromWrapper(
  _convoId: string,
  fullUrlWithOrWithoutPubkey: string,
): Promise<void> {
  const community = await UserGroupsWrapperActions.getCommunityByFullUrl(
    fullUrlWithOrWithoutPubkey,
  );
  if (community) {
    await UserGroupsWrapperActions.eraseCommunityByFullUrl(community.fullUrlWithPubkey);
  }
}
