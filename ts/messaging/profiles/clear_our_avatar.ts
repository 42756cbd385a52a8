import { UserUtils } from '../../identity/user';
import {
  getCachedUserConfig,
  UserConfigWrapperActions,
} from '../../webworker/wrappers/user_config';
import { forceSyncConfigurationNowIfNeeded } from '../config_sync/force_sync';
import { ConvoHub } from '../conversations/registry';
import { VessaProfileResetAvatarPrivate } from './profile_changes';

/** Removes our profile picture, here and on our other devices. */
export async function clearOurAvatar(): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(UserUtils.getOurPubKeyStrFromCache());
  if (!convo.hasAvatar()) return;
  await UserConfigWrapperActions.setNewProfilePic({ url: null, key: null });
  await new VessaProfileResetAvatarPrivate({
    convo,
    displayName: null,
    // the date in our configuration always increases, even if the clocks of our devices differ
    profileUpdatedAtSeconds: getCachedUserConfig().profileUpdatedSeconds,
  }).applyChangesIfNeeded();
  await forceSyncConfigurationNowIfNeeded(true);
}
