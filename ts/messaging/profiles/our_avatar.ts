/** Uploads or removes our profile picture. */
import { UserUtils } from '../../identity/user';
import { uploadPicture } from '../../network/file_server/file_server_api';
import { JobQueue } from '../../util/job_queue';
import { log } from '../../util/logger';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import {
  getCachedUserConfig,
  UserConfigWrapperActions,
} from '../../webworker/wrappers/user_config';
import { processAvatarData, storeAvatar } from '../attachments/avatar_image';
import { forceSyncConfigurationNowIfNeeded } from '../config_sync/force_sync';
import { ConvoHub } from '../conversations/registry';
import {
  VessaProfileResetAvatarPrivate,
  VessaProfileSetAvatarDownloadedAny,
} from './profile_changes';

interface OurAvatar {
  /** The content of the picture file. */
  decryptedAvatarData: Uint8Array;
  /**
   * 'reuploadAvatar' uploads the current picture again. It has no effect if another picture was chosen before
   * the upload has ended.
   */
  context: 'uploadNewAvatar' | 'reuploadAvatar';
}

/** Uploads run one after the other, so that the picture chosen last is kept. */
const uploads = new JobQueue();

/** Uploads the picture and stores it in our profile. Returns null if it is empty or could not be uploaded. */
export async function uploadAndSetOurAvatarShared({ decryptedAvatarData, context }: OurAvatar) {
  if (decryptedAvatarData.length === 0) {
    log.warn('uploadAndSetOurAvatarShared: avatar content is empty');
    return null;
  }
  const convo = ConvoHub.use().getOrThrow(UserUtils.getOurPubKeyStrFromCache());
  const formerPointer = convo.getAvatarPointer();
  return uploads.add(async () => {
    const avatar = await processAvatarData(decryptedAvatarData, true);
    const { encryptedData, encryptionKey } = await MultiEncryptWrapperActions.attachmentEncrypt({
      allowLarge: false,
      seed: await UserUtils.getUserEd25519Seed(),
      data: avatar.mainAvatarDetails.outputBuffer,
      domain: 'profilePic',
    });
    const file = await uploadPicture(encryptedData);
    if (!file) {
      log.warn('failed to upload avatar to file server');
      return null;
    }
    const paths = await storeAvatar(avatar);
    const isReplaced = convo.getAvatarPointer() !== formerPointer;
    if (context === 'uploadNewAvatar' || !isReplaced) {
      const [avatarPointer, profileKey] = [file.fileUrl, encryptionKey];
      const change = { convo, displayName: null, ...paths, avatarPointer, profileKey };
      await new VessaProfileSetAvatarDownloadedAny(change).applyChangesIfNeeded();
      const picture = { key: encryptionKey, url: avatarPointer };
      if (context === 'uploadNewAvatar') await UserConfigWrapperActions.setNewProfilePic(picture);
      else await UserConfigWrapperActions.setReuploadProfilePic(picture);
    }
    return { avatarPointer: convo.getAvatarPointer(), profileKey: convo.getProfileKeyHex() };
  });
}

/** Removes our profile picture, here and on our other devices. */
export async function clearOurAvatar(): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(UserUtils.getOurPubKeyStrFromCache());
  if (!convo.hasAvatar()) return;
  await UserConfigWrapperActions.setNewProfilePic({ url: null, key: null });
  await new VessaProfileResetAvatarPrivate({
    convo,
    displayName: null,
    // Use the date from our configuration: it always increases, even if the clocks of our devices differ.
    profileUpdatedAtSeconds: getCachedUserConfig().profileUpdatedSeconds,
  }).applyChangesIfNeeded();
  await forceSyncConfigurationNowIfNeeded();
}
