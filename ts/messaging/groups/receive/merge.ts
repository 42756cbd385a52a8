/** Merges the polled configuration of a group, and applies the changes. */
import { UserUtils } from '../../../identity/user';
import { SnodeNamespaces } from '../../../network/storage/namespaces';
import type { GroupPubkeyType, PubkeyType } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str, fromBase64ToArray } from '../../../util/string';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { saveDumpsToDb } from '../../config_sync/save_dumps';
import { ConvoHub } from '../../conversations/registry';
import { deleteGroup } from '../../conversations/remove/group';
import { GroupSync } from '../../jobs/group_sync';
import {
  GroupPendingRemovals,
  letReturnedMembersIn,
  removeAgain,
} from '../../jobs/remove_members_and_renew_key';
import type { RetrievedMessage } from '../../receiving/polling/retrieved_items';
import { applyCutOffs } from '../cut_offs';
import { refreshGroupDetailsFromWrapper } from '../loaded_groups';
import { hasOpenInvitation, isBeingRemoved } from '../member_status';
import { pushOrKeep } from '../push_or_keep';
import { followInfo, meetMembers, scheduleAvatarDownloadJobIfNeeded } from './follow_group';

export const SwarmPollingGroupConfig = {
  /**
   * Merges the received configuration of a group and applies the changes. Call it after every poll of the
   * group, even if there are no messages. Never rejects. Resolves to false if the messages have to be fetched
   * again.
   */
  async handleGroupSharedConfigMessages(
    groupConfigMessages: RetrievedMessage[],
    groupPk: GroupPubkeyType,
  ): Promise<boolean> {
    const count = groupConfigMessages.length;
    let isMerged = false;
    try {
      const invited = count > 0 ? await readInvited(groupPk) : [];
      const hasNewKey = count > 0 && (await merge(groupConfigMessages, groupPk));
      await saveDumpsToDb(groupPk);
      isMerged = true;
      await removeLostInvitees(groupPk, invited);
      if (!(await handleMetaMergeResults(groupPk, hasNewKey))) return true;
      await saveDumpsToDb(groupPk);
      await scheduleAvatarDownloadJobIfNeeded(groupPk);
      await refreshGroupDetailsFromWrapper({ groupPk });
    } catch (error) {
      log.warn(
        `handleGroupSharedConfigMessages of ${count} failed with ${(error as Error).message}`,
      );
    }
    return isMerged;
  },
};

/** Returns the people who have not accepted their invitation yet. Only admins need them. */
async function readInvited(groupPk: GroupPubkeyType): Promise<PubkeyType[]> {
  if (!UserGroupsWrapperActions.getCachedGroup(groupPk)?.secretKey?.length) return [];
  const members = await MetaGroupWrapperActions.memberGetAll(groupPk);
  return members.filter(hasOpenInvitation).map(({ pubkeyHex }) => pubkeyHex as PubkeyType);
}

/**
 * If another admin has removed people who had not accepted their invitation yet, removes them again. We may
 * have invited them after the notice of their removal, and they could then still join the group.
 */
async function removeLostInvitees(groupPk: GroupPubkeyType, invited: PubkeyType[]): Promise<void> {
  const secretKey = UserGroupsWrapperActions.getCachedGroup(groupPk)?.secretKey;
  if (!secretKey?.length || invited.length === 0) return;
  const members = await MetaGroupWrapperActions.memberGetAll(groupPk);
  const listed = new Set<string>(members.map(({ pubkeyHex }) => pubkeyHex));
  const lost = invited.filter(id => !listed.has(id));
  await removeAgain(groupPk, secretKey, lost).catch(error => {
    log.warn('could not notify removed people again:', error);
  });
}

/**
 * Merges the received configuration. Resolves to true if the group has a new key now, whether we have
 * received or generated it.
 */
async function merge(messages: RetrievedMessage[], groupPk: GroupPubkeyType): Promise<boolean> {
  const dated = messages.filter(({ storedAt }) => storedAt);
  if (dated.length < messages.length) {
    log.warn('all incoming group config message should have a timestamp');
  }
  const choose = (wanted: SnodeNamespaces) =>
    dated
      .filter(({ namespace }) => namespace === wanted)
      .map(({ data, hash, storedAt }) => ({
        data: fromBase64ToArray(data),
        hash,
        timestampMs: storedAt,
      }));
  const groupInfo = choose(SnodeNamespaces.ClosedGroupInfo);
  const groupKeys = choose(SnodeNamespaces.ClosedGroupKeys);
  const groupMember = choose(SnodeNamespaces.ClosedGroupMembers);
  log.info(
    `merging the configuration of group ${ed25519Str(groupPk)}: ${groupInfo.length} info, ${groupKeys.length} keys, ${groupMember.length} members`,
  );
  const before = await readGeneration(groupPk);
  await MetaGroupWrapperActions.metaMerge(groupPk, { groupInfo, groupKeys, groupMember });
  return (await readGeneration(groupPk)) !== before;
}

/** Returns the number of the group's newest key, or undefined if no keys have arrived yet. */
async function readGeneration(groupPk: GroupPubkeyType): Promise<number | undefined> {
  const hasKeys = (await MetaGroupWrapperActions.keyGetAll(groupPk)).length > 0;
  return hasKeys ? MetaGroupWrapperActions.keyGetCurrentGen(groupPk) : undefined;
}

/** Applies the merged configuration. Resolves to false if the group has been destroyed. */
async function handleMetaMergeResults(
  groupPk: GroupPubkeyType,
  hasNewKey: boolean,
): Promise<boolean> {
  const info = await MetaGroupWrapperActions.infoGet(groupPk);
  if (info.isDestroyed) {
    log.info(`the group ${ed25519Str(groupPk)} has been destroyed`);
    // If the user has destroyed the group on this device, the application may have ended before that change
    // was uploaded. Upload it now.
    const isUnsent = await MetaGroupWrapperActions.needsPush(groupPk);
    if (isUnsent && !(await pushOrKeep({ groupPk }))) return false;
    await deleteGroup(groupPk, { deletionType: 'keepAsDestroyed' });
    return false;
  }
  await applyCutOffs(groupPk, info, { keepsUnsent: true });
  const secretKey = UserGroupsWrapperActions.getCachedGroup(groupPk)?.secretKey;
  if (secretKey?.length) {
    const leaving = await MetaGroupWrapperActions.memberGetAllPendingRemovals(groupPk);
    if (leaving.length > 0) await GroupPendingRemovals.addJob({ groupPk });
    await acceptPromotion(groupPk, secretKey);
    await letReturnedMembersIn(groupPk, secretKey);
    // Upload our new key now: until then, removed members can read new messages.
    if (hasNewKey && (await MetaGroupWrapperActions.needsPush(groupPk))) {
      await pushOrKeep({ groupPk });
    }
    await GroupSync.queueNewJobIfChanged(groupPk);
  }
  const convo = ConvoHub.use().get(groupPk);
  if (convo) await followInfo(convo, info);
  await meetMembers(groupPk);
  return true;
}

/**
 * Marks our promotion to admin as accepted, if that hasn't happened yet. Each of our devices does this once
 * it has the group's admin key. If we left the group before the promotion arrived, an admin may be removing us
 * now. That must not be undone, because we get the notice of the removal anyway.
 */
async function acceptPromotion(groupPk: GroupPubkeyType, secretKey: Uint8Array): Promise<void> {
  const ourId = UserUtils.getOurPubKeyStrFromCache();
  const us = await MetaGroupWrapperActions.memberGet(groupPk, ourId);
  if (!us) return;
  try {
    if (!(await MetaGroupWrapperActions.keysAdmin(groupPk))) {
      await MetaGroupWrapperActions.loadAdminKeys(groupPk, secretKey);
    }
    if (us.memberStatus === 'PROMOTION_ACCEPTED' || isBeingRemoved(us)) return;
    await MetaGroupWrapperActions.memberSetPromotionAccepted(groupPk, ourId);
  } catch (error) {
    log.warn(
      `tried to update our adminKeys/state for group ${ed25519Str(groupPk)} but failed with, ${(error as Error).message}`,
    );
  }
}
