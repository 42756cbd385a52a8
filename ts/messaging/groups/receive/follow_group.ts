/**
 * Updates the conversation of a group and the conversations with its members from the group's configuration.
 */
import type { GroupInfo, GroupMember } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { cleanForeignName } from '../../../util/foreign_text';
import { log } from '../../../util/logger';
import { processBatch } from '../../../util/promise';
import { toHex } from '../../../util/string';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { hasOtherTimer, toTimerSetting } from '../../config_sync/apply/timer';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { removeOldNotices } from '../../disappearing/change_timer';
import { getExpireDetailsForOutgoingMessage } from '../../disappearing/rules';
import { AvatarDownload } from '../../jobs/avatar_download';
import { privateSet } from '../../model_friends';
import { buildPrivateProfileChangeFromMetaGroupMember } from '../../profiles/build_changes';
import {
  VessaProfileResetAvatarGroupCommunity,
  VessaProfileSetAvatarBeforeDownloadGroup,
} from '../../profiles/profile_changes';
import { ProfileManager } from '../../profiles/profile_manager';

/** Batches keep the page responsive while the members of a large group are added. */
const MEMBERS_AT_ONCE = 10;

/**
 * Updates the name and the timer. Does nothing if `info` has no name: every group has one, so the group's
 * data have not arrived yet.
 */
export async function followInfo(convo: ConversationModel, info: GroupInfo): Promise<void> {
  if (!info.name) return;
  const timer = toTimerSetting(info.expirySeconds);
  const name = cleanForeignName(info.name) || convo.get('displayNameInProfile');
  if (name) await renameInOurConfig(convo.id as GroupPubkeyType, name);
  const hasNewName = name !== convo.get('displayNameInProfile');
  const hasNewTimer = hasOtherTimer(convo, timer);
  if (!hasNewName && !hasNewTimer) return;
  convo[privateSet]({ displayNameInProfile: name });
  if (hasNewTimer) convo.setExpirationArgs({ mode: timer.mode, expireTimer: timer.seconds });
  await convo.commit();
  if (hasNewTimer) await removeOldNotices(convo, getExpireDetailsForOutgoingMessage(convo));
}

/** Updates the name in our own list of groups, from which our invitations take it. */
async function renameInOurConfig(groupPk: GroupPubkeyType, name: string): Promise<void> {
  if (UserGroupsWrapperActions.getCachedGroup(groupPk)?.name === name) return;
  // If the group was deleted in the meantime, saving its name would add it again.
  const isListed = await UserGroupsWrapperActions.getGroup(groupPk);
  if (isListed) await UserGroupsWrapperActions.setGroup({ pubkeyHex: groupPk, name });
}

export async function scheduleAvatarDownloadJobIfNeeded(groupPk: GroupPubkeyType): Promise<void> {
  try {
    const { name, profilePicture } = await MetaGroupWrapperActions.infoGet(groupPk);
    const convo = ConvoHub.use().get(groupPk);
    if (!convo || !name) return;
    const { url: avatarPointer, key } = profilePicture;
    if (!avatarPointer || !key?.length) {
      if (!convo.getAvatarPointer() && !convo.getProfileKeyHex()) return;
      const reset = new VessaProfileResetAvatarGroupCommunity({ convo, displayName: null });
      await reset.applyChangesIfNeeded();
      return;
    }
    const change = new VessaProfileSetAvatarBeforeDownloadGroup({
      convo,
      displayName: null,
      avatarPointer,
      profileKey: toHex(key),
    });
    const { avatarNeedsDownload } = await change.applyChangesIfNeeded();
    if (avatarNeedsDownload) await AvatarDownload.addAvatarDownloadJob({ conversationId: groupPk });
  } catch (error) {
    log.warn(
      `[profileupdate] Could not schedule avatar download job for ${groupPk}: ${(error as Error).message}`,
    );
  }
}

/** Creates conversations for members whom we don't know yet, with their profile from the list of members. */
export async function meetMembers(groupPk: GroupPubkeyType): Promise<void> {
  const members = await MetaGroupWrapperActions.memberGetAll(groupPk);
  const strangers = members.filter(({ pubkeyHex }) => !ConvoHub.use().get(pubkeyHex));
  await processBatch(strangers, MEMBERS_AT_ONCE, meet);
}

async function meet(member: GroupMember): Promise<void> {
  const convo = await ConvoHub.use().getOrCreateAndWait(member.pubkeyHex, 'private');
  await ProfileManager.updateProfileOfContact(
    buildPrivateProfileChangeFromMetaGroupMember({ convo, member }),
  );
}
