/** Changes and removes the picture of a group, for its admins. */
import { UserUtils } from '../../identity/user';
import { uploadPicture } from '../../network/file_server/file_server_api';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { PreConditionFailed } from '../../util/errors';
import { log } from '../../util/logger';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { processAvatarData, storeAvatar } from '../attachments/avatar_image';
import { urlToBlob } from '../attachments/thumbnails';
import { ConvoHub } from '../conversations/registry';
import {
  VessaProfileResetAvatarGroupCommunity,
  VessaProfileSetAvatarDownloadedAny,
} from '../profiles/profile_changes';
import { getGroupToChange } from './admin';
import { announceInfoChange } from './announce_info';
import { refreshGroupDetailsFromWrapper } from './loaded_groups';

/** Sets a new picture. `objectUrl` is the URL of the picture that the user has chosen. */
export async function changeGroupPicture({
  groupPk,
  objectUrl,
}: {
  groupPk: GroupPubkeyType;
  objectUrl: string;
}): Promise<void> {
  // Comes first, so if it rejects, nothing has been uploaded or changed yet. The returned group is
  // needed again for the announcement at the end.
  const group = await getGroupToChange(groupPk, 'currentDeviceGroupAvatarChange');
  const convo = ConvoHub.use().get(groupPk);
  if (!convo) throw new PreConditionFailed('handleAvatarChangeFromUI: convo not present');
  const blob = await urlToBlob(objectUrl);
  const avatar = await processAvatarData(new Uint8Array(await blob.arrayBuffer()), true);
  // The file server gets only the encrypted bytes. The key travels in the group's info next to the
  // URL, because the picture can't be decrypted without it.
  const { encryptedData, encryptionKey: key } = await MultiEncryptWrapperActions.attachmentEncrypt({
    allowLarge: false,
    seed: await UserUtils.getUserEd25519Seed(),
    data: avatar.mainAvatarDetails.outputBuffer,
    domain: 'profilePic',
  });
  const url = (await uploadPicture(encryptedData))?.fileUrl;
  // An upload that returns no URL ends here, before the info or the conversation is touched, so
  // the group keeps its former picture.
  if (!url) throw new Error('File upload for groupv2 to file server failed');

  const paths = await storeAvatar(avatar);
  // Read the info after the upload, to keep what other admins have changed in the meantime.
  const info = await MetaGroupWrapperActions.infoGet(groupPk);
  // Replaces only `profilePicture`. The spread carries over the other fields, such as the name and
  // the cut-off times, as they were just read.
  await MetaGroupWrapperActions.infoSet(groupPk, { ...info, profilePicture: { url, key } });
  // Change the conversation last: a poll before `infoSet` would restore the former picture.
  const change = { convo, displayName: null, profileKey: key, avatarPointer: url };
  await new VessaProfileSetAvatarDownloadedAny({ ...change, ...paths }).applyChangesIfNeeded();
  await announceInfoChange({ convo, group, diff: { type: 'avatarChange' } });
  await refreshGroupDetailsFromWrapper({ groupPk });
}

export async function removeGroupPicture({ groupPk }: { groupPk: GroupPubkeyType }): Promise<void> {
  const group = await getGroupToChange(groupPk, 'currentDeviceGroupAvatarRemoval');
  const convo = ConvoHub.use().get(groupPk);
  // Covers two cases: there is no conversation, or it has no picture. Both end quietly without an
  // announcement, whereas `changeGroupPicture` throws if the conversation is missing.
  if (!convo?.hasAvatar()) {
    log.warn('removeGroupPicture: the group has no picture');
    return;
  }
  const info = await MetaGroupWrapperActions.infoGet(groupPk);
  // `null` takes away the URL and the key together. The info changes before the conversation here
  // too, or a poll in between could bring the picture back.
  await MetaGroupWrapperActions.infoSet(groupPk, { ...info, profilePicture: null });
  const reset = new VessaProfileResetAvatarGroupCommunity({ convo, displayName: null });
  await reset.applyChangesIfNeeded();
  await announceInfoChange({ convo, group, diff: { type: 'avatarChange' } });
  await refreshGroupDetailsFromWrapper({ groupPk });
}
