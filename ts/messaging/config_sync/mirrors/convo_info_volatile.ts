/** Caches how far each conversation has been read, and shares it with our other devices. */
import type { ReadState } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { Data } from '../../../data/data';
import { getOurPubKeyStrFromStorage } from '../../../data/storage';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ConvoInfoVolatileWrapperActions } from '../../../webworker/wrappers/convo_info_volatile';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { OpenGroupUtils } from '../../communities/addresses';
import { OpenGroupData } from '../../communities/rooms';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { VessaUtilContact } from './contacts';
import { VessaUtilUserGroups } from './user_groups';

/**
 * These names are also parts of method names: write builds the setter from them, so '1o1' leads to
 * set1o1. Renaming one breaks that call.
 */
const CONVO_TYPES = ['1o1', 'LegacyGroup', 'Group', 'Community'] as const;
type ConvoType = (typeof CONVO_TYPES)[number];

/**
 * Keyed by conversation id. States get in here only after they were read from the configuration,
 * and remove takes them out. A missing entry means that no state was cached, which
 * writeMissedEdits treats as never read.
 */
const cachedReadStates = new Map<string, ReadState>();

export const VessaUtilConvoInfoVolatile = {
  isConvoToStoreInWrapper,
  insertConvoFromDBIntoWrapperAndRefresh,
  refreshConvoVolatileCached,
  fillCache,
  refreshAllOfType,
  getVolatileInfoCached: (convoId: string) => cachedReadStates.get(convoId),
  getConvoInfoVolatileTypes: () => CONVO_TYPES,

  removeContactFromWrapper: (id: string) => remove(id, ConvoInfoVolatileWrapperActions.erase1o1),
  removeLegacyGroupFromWrapper: (id: string) =>
    remove(id, ConvoInfoVolatileWrapperActions.eraseLegacyGroup),
  removeGroupFromWrapper: (groupPk: string) =>
    remove(groupPk, ConvoInfoVolatileWrapperActions.eraseGroup),
  // The callback ignores the id that remove hands it, because the configuration erases a community
  // by its full address with the server's key, while the cache knows it by its conversation id.
  removeCommunityFromWrapper: (convoId: string, fullUrlWithPubkey: string) =>
    remove(convoId, () =>
      ConvoInfoVolatileWrapperActions.eraseCommunityByFullUrl(fullUrlWithPubkey),
    ),
};

/**
 * Contacts need the separate activity check here, since the group checks already contain one. Our
 * own conversation is accepted even if it is inactive.
 */
function isConvoToStoreInWrapper(convo: ConversationModel): boolean {
  return (
    VessaUtilUserGroups.isUserGroupToStoreInWrapper(convo) ||
    (convo.isActive() && VessaUtilContact.isContactToStoreInWrapper(convo)) ||
    isUserProfileToStoreInWrapper(convo.id)
  );
}

/** Returns true for our own account id. Returns false for every id until we have an account. */
function isUserProfileToStoreInWrapper(id: string): boolean {
  return id === getOurPubKeyStrFromStorage();
}

/**
 * Writes first and then reads the state back, so the cache shows what the configuration really
 * holds, not what was passed to it. A failed write is only logged, and the cache then keeps its
 * old state.
 */
async function insertConvoFromDBIntoWrapperAndRefresh(convoId: string): Promise<void> {
  const convo = ConvoHub.use().get(convoId);
  if (!convo || !isConvoToStoreInWrapper(convo)) return;
  const type = getConvoType(convo);
  try {
    const lastRead = (await Data.fetchConvoMemoryDetails(convoId))?.lastReadTimestampMessage;
    // A conversation without a read message gets 0, the same value as NEVER_READ in
    // writeMissedEdits.
    const readState = { lastReadTsMs: lastRead || 0, forcedUnread: convo.isMarkedUnread() };
    if (await write(convo, type, readState)) {
      await refreshConvoVolatileCached(convoId, type === 'LegacyGroup');
    }
  } catch (error) {
    const operation = type === 'Community' ? 'setCommunityByFullUrl' : `set${type}`;
    const { message } = error as Error;
    log.warn(`ConvoInfoVolatileWrapperActions.${operation} of ${convoId} failed with ${message}`);
  }
}

/**
 * Call it only for conversations that isConvoToStoreInWrapper accepts, because whatever passes the
 * first checks and is no active legacy group counts as 'Group'. An active group with an 05 id
 * gives 'LegacyGroup', one with an 03 id gives 'Group'.
 */
function getConvoType(convo: ConversationModel): ConvoType {
  if (convo.isPrivate()) return '1o1';
  if (convo.isOpenGroupV2()) return 'Community';
  return VessaUtilUserGroups.isLegacyGroupToStoreInWrapper(convo) ? 'LegacyGroup' : 'Group';
}

/**
 * Writes a read state to our configuration. Returns false if the key of the community's server is not known.
 */
async function write(
  convo: ConversationModel,
  type: ConvoType,
  readState: ReadState,
): Promise<boolean> {
  if (type !== 'Community') {
    await ConvoInfoVolatileWrapperActions[`set${type}`](convo.id, readState);
    return true;
  }
  const room = OpenGroupData.getV2OpenGroupRoomByRoomId(convo.toOpenGroupV2());
  // The full address can't be built without the key. The caller then skips the refresh, as nothing
  // was written.
  if (!room?.serverPublicKey) return false;
  const fullUrl = await UserGroupsWrapperActions.buildFullUrlFromDetails(
    room.serverUrl,
    room.roomId,
    room.serverPublicKey,
  );
  await ConvoInfoVolatileWrapperActions.setCommunityByFullUrl(fullUrl, readState);
  return true;
}

/** Updates the cached read state of a conversation. Keeps the old one if our configuration contains none. */
async function refreshConvoVolatileCached(
  convoId: string,
  isLegacyGroup: boolean,
  duringAppStart = false,
): Promise<void> {
  try {
    const readState = await read(convoId, isLegacyGroup);
    if (readState) cachedReadStates.set(convoId, readState);
    // Runs even if no state was found. During the start it is left out.
    if (!duringAppStart) ConvoHub.use().get(convoId)?.triggerUIRefresh();
  } catch (error) {
    log.info(`refreshMappedValue for volatile convoID: ${convoId}`, (error as Error).message);
  }
}

/**
 * The id is enough to recognise communities and 03 groups, so the flag is ignored for them. For
 * other ids only the flag separates a legacy group from a contact, and a wrong one looks in the
 * wrong place.
 */
function read(convoId: string, isLegacyGroup: boolean): Promise<ReadState | null> {
  const actions = ConvoInfoVolatileWrapperActions;
  if (OpenGroupUtils.isOpenGroupV2(convoId)) return actions.getCommunity(convoId);
  if (PubKey.is03Pubkey(convoId)) return actions.getGroup(convoId);
  return isLegacyGroup ? actions.getLegacyGroup(convoId) : actions.get1o1(convoId);
}

/**
 * Wait for this before relying on getVolatileInfoCached. If one type can't be read, the whole call
 * fails, though other types may still be cached.
 */
async function fillCache(): Promise<void> {
  await Promise.all(CONVO_TYPES.map(refreshAllOfType));
}

/** Caches the read states of all conversations of this type. Does not update the screens. */
async function refreshAllOfType(type: ConvoType): Promise<Array<[string, ReadState]>> {
  const states = await readAllOfType(type);
  // Overwrites and adds entries, but leaves those that the configuration no longer contains.
  for (const [convoId, state] of states) cachedReadStates.set(convoId, state);
  return states;
}

async function readAllOfType(type: ConvoType): Promise<Array<[string, ReadState]>> {
  const actions = ConvoInfoVolatileWrapperActions;
  if (type === 'Community') {
    return (await actions.getAllCommunities()).map(state => [
      `${state.baseUrl}/${state.roomCasePreserved}`,
      state,
    ]);
  }
  const getAll = {
    '1o1': actions.getAll1o1,
    LegacyGroup: actions.getAllLegacyGroups,
    Group: actions.getAllGroups,
  }[type];
  return (await getAll()).map(state => [state.pubkeyHex, state]);
}

async function remove(convoId: string, erase: (id: string) => Promise<unknown>): Promise<void> {
  try {
    await erase(convoId);
  } catch (error) {
    log.warn(`could not erase the read state of ${convoId}`, error);
  }
  // Also reached after a failed erase. The entry may then come back with the next fillCache.
  cachedReadStates.delete(convoId);
}
