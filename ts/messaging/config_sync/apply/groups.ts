/** Joins, leaves and pins groups like our other devices. */
import type { UserGroup } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { type GroupPubkeyType, PubKey } from '../../../shared/pub_key';
import { CONVERSATION, DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { ConvoHub } from '../../conversations/registry';
import { handleUserGroupUpdate } from '../../groups/user_group_update';
import { notPollingForGroupAsNotInWrapper } from '../../receiving/polling/unlisted_groups';
import { initGroupObject } from '../group_objects';
import { saveDumpsToDb } from '../save_dumps';
import { applyPriority } from './priority';
import { toTimerSetting } from './timer';

export async function handleGroupUpdate(): Promise<void> {
  const groups = await eraseStubs(await UserGroupsWrapperActions.getAllGroups());
  for (const { pubkeyHex } of groups) {
    // Read the group again: the user may have left it while the other groups were updated.
    const group = await UserGroupsWrapperActions.getGroup(pubkeyHex as GroupPubkeyType);
    if (!group) continue;
    await handleSingleGroupUpdate(group);
    await handleUserGroupUpdate(group).catch(error => {
      log.warn(`applying the group ${ed25519Str(group.pubkeyHex)} failed:`, error);
    });
  }
  await leaveAllBut(new Set(groups.map(({ pubkeyHex }) => pubkeyHex)));
}

/** Returns true if the entry is empty because the group was deleted or we were removed from it. */
export function isErasedGroupStub({ kicked, destroyed, name, secretKey, authData }: UserGroup) {
  return (kicked || destroyed) && !name && !secretKey?.length && !authData?.length;
}

/**
 * Removes empty entries from our list of groups. They remain from groups that were deleted or from which we
 * were removed. Returns the other groups.
 */
async function eraseStubs(groups: UserGroup[]): Promise<UserGroup[]> {
  const kept: UserGroup[] = [];
  for (const group of groups) {
    if (!isErasedGroupStub(group)) {
      kept.push(group);
      continue;
    }
    const id = group.pubkeyHex as GroupPubkeyType;
    log.warn(`Erasing ${ed25519Str(id)}: the merge recreated it after another device erased it`);
    await UserGroupsWrapperActions.eraseGroup(id);
  }
  return kept;
}

async function handleSingleGroupUpdate(group: UserGroup): Promise<void> {
  const groupPk = group.pubkeyHex as GroupPubkeyType;
  const isOver = group.kicked || group.destroyed;
  if (!isOver) await loadGroup(groupPk, group);
  if (ConvoHub.use().get(groupPk)) {
    await applyPriority(groupPk, group.priority, () => UserGroupsWrapperActions.getGroup(groupPk));
  } else {
    await createConversation(groupPk, group);
  }
}

/** Loads the configuration of a group, unless it is loaded already. */
async function loadGroup(groupPk: GroupPubkeyType, group: UserGroup): Promise<void> {
  try {
    await initGroupObject(group);
    await saveDumpsToDb(groupPk);
  } catch (error) {
    log.warn(
      `handleSingleGroupUpdate meta wrapper init of "${groupPk}" failed with`,
      (error as Error).message,
    );
  }
}

async function createConversation(groupPk: GroupPubkeyType, group: UserGroup): Promise<void> {
  const joinedAt =
    group.joinedAtSeconds * DURATION.SECONDS || CONVERSATION.LAST_JOINED_FALLBACK_TIMESTAMP;
  const { mode, seconds: expireTimer } = toTimerSetting(group.disappearingTimerSeconds);
  const convo = await ConvoHub.use().getOrCreateAndWait(groupPk, 'groupv2');
  convo.setActiveAt(joinedAt);
  convo.setLastJoinedTimestamp(joinedAt);
  if (group.name) convo.setNonPrivateNameNoCommit(group.name);
  convo.setExpirationArgs({ mode, expireTimer });
  await convo.setPriorityFromWrapper(group.priority, false);
  await convo.commit();
}

async function leaveAllBut(listed: Set<string>): Promise<void> {
  const unlisted = ConvoHub.use()
    .getConversations()
    .filter(({ id }) => PubKey.is03Pubkey(id) && !listed.has(id));
  log.info(
    `we have to leave ${unlisted.length} 03 groups in DB compared to what is in the wrapper`,
  );
  for (const { id } of unlisted) {
    try {
      // The group may have been created since the list was read.
      if (await UserGroupsWrapperActions.getGroup(id as GroupPubkeyType)) continue;
      await notPollingForGroupAsNotInWrapper(id, 'not in wrapper after merge');
    } catch (error) {
      log.warn('Failed to deleteClosedGroup with: ', (error as Error).message);
    }
  }
}
