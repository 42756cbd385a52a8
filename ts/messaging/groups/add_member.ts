import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { createMemberAndSetDetails } from '../config_sync/group_members';
import { ConvoHub } from '../conversations/registry';

/**
 * Adds a member to the group's configuration, with the profile that we know. Others send theirs when they
 * accept the invitation.
 */
export async function addMember(groupPk: GroupPubkeyType, memberPubkey: PubkeyType): Promise<void> {
  const profile = ConvoHub.use().get(memberPubkey)?.getPrivateProfileDetails();
  const picture = profile?.toHexProfilePicture();
  await createMemberAndSetDetails({
    groupPk,
    memberPubkey,
    displayName: profile?.displayName ?? null,
    avatarUrl: picture?.url ?? null,
    profileKeyHex: picture?.key ?? null,
    profileUpdatedSeconds: profile?.getUpdatedAtSeconds() ?? 0,
  });
}
