import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { ConvoHub } from '../conversations/registry';

/**
 * Adds a member to the group's configuration, with the profile that we know. Members whose profile we don't
 * know send it when they accept the invitation.
 */
export async function createMemberAndSetDetails(
  groupPk: GroupPubkeyType,
  member: PubkeyType,
): Promise<void> {
  await MetaGroupWrapperActions.memberConstructAndSet(groupPk, member);
  await copyProfileToGroup(groupPk, member);
}

/** Copies the profile of a member to the group's configuration, unless the configuration has a newer one. */
export async function copyProfileToGroup(
  groupPk: GroupPubkeyType,
  member: PubkeyType,
): Promise<void> {
  const profile = ConvoHub.use().get(member)?.getPrivateProfileDetails();
  if (!profile) return;
  await MetaGroupWrapperActions.memberSetProfileDetails(groupPk, member, {
    name: profile.displayName,
    profilePicture: profile.toProfilePicture(),
    profileUpdatedSeconds: profile.getUpdatedAtSeconds(),
  });
}
