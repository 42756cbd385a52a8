/*
 * Writes a new member into the object that holds the group's configuration: first the bare entry,
 * then the profile details.
 */
import type { GroupPubkeyType } from '../../shared/pub_key';
import { fromHexToArray } from '../../util/string';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';

interface NewMember {
  groupPk: GroupPubkeyType;
  memberPubkey: string;
  displayName: string | null;
  avatarUrl: string | null;
  /**
   * Two hexadecimal digits for each byte. An empty string discards the picture just as null does.
   */
  profileKeyHex: string | null;
  profileUpdatedSeconds: number;
}

/** Adds a member to the group's configuration. Ignores a picture without its key. */
export async function createMemberAndSetDetails({
  groupPk,
  memberPubkey,
  displayName,
  avatarUrl,
  profileKeyHex,
  profileUpdatedSeconds,
}: NewMember): Promise<void> {
  await MetaGroupWrapperActions.memberConstructAndSet(groupPk, memberPubkey);
  // If this call fails, the error reaches the caller, but the entry made by the call above is not
  // removed here.
  await MetaGroupWrapperActions.memberSetProfileDetails(groupPk, memberPubkey, {
    name: displayName ?? '',
    profilePicture:
      avatarUrl && profileKeyHex
        ? { url: avatarUrl, key: fromHexToArray(profileKeyHex) }
        : { url: '', key: new Uint8Array() },
    profileUpdatedSeconds,
  });
}
