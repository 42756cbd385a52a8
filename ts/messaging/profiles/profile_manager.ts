import { UserUtils } from '../../identity/user';
import { RetrieveDisplayNameError } from '../../util/errors';
import { log } from '../../util/logger';
import { trimWhitespace } from '../../util/string';
import {
  getCachedUserConfig,
  UserConfigWrapperActions,
} from '../../webworker/wrappers/user_config';
import { forceSyncConfigurationNowIfNeeded } from '../config_sync/force_sync';
import { ConvoHub } from '../conversations/registry';
import { AvatarDownload } from '../jobs/avatar_download';
import { VessaDisplayNameOnlyPrivate, type VessaProfileChanges } from './profile_changes';

const SECRET_KEY_BYTES = 64;

export const ProfileManager = {
  updateOurProfileSync,
  updateProfileOfContact,
  updateOurProfileDisplayName,
  updateOurProfileDisplayNameOnboarding,
};

/** Applies a profile that was set on another device of ours. */
async function updateOurProfileSync(
  profile: VessaProfileChanges,
  priority: number | null,
): Promise<void> {
  const ourConvo = ConvoHub.use().get(UserUtils.getOurPubKeyStrFromCache());
  if (!ourConvo) {
    log.warn('[profileupdate] Cannot update our profile without convo associated');
    return;
  }
  await updateProfileOfContact(profile);
  if (priority !== null) await ourConvo.setPriorityFromWrapper(priority, true);
}

async function updateProfileOfContact(profile: VessaProfileChanges): Promise<void> {
  const { avatarNeedsDownload } = await profile.applyChangesIfNeeded();
  if (avatarNeedsDownload) {
    await AvatarDownload.addAvatarDownloadJob({ conversationId: profile.getConvoId() });
  }
}

/** Changes our name. Returns it as it was stored, which may be shorter. */
async function updateOurProfileDisplayName(newName: string): Promise<string> {
  const ourId = UserUtils.getOurPubKeyStrFromCache();
  const convo = await ConvoHub.use().getOrCreateAndWait(ourId, 'private');
  await UserConfigWrapperActions.setNameTruncated(trimWhitespace(newName));
  const displayName = readStoredName();
  // Use the date from our configuration: it always increases, even if the clocks of our devices differ.
  const profileUpdatedAtSeconds = getCachedUserConfig().profileUpdatedSeconds;
  await new VessaDisplayNameOnlyPrivate({
    convo,
    displayName,
    profileUpdatedAtSeconds,
  }).applyChangesIfNeeded();
  await convo.commit();
  void forceSyncConfigurationNowIfNeeded();
  return displayName;
}

/**
 * Returns the name as the configuration would store it. Throws if the name is invalid. Stores nothing. Only
 * for use before there is an account.
 */
async function updateOurProfileDisplayNameOnboarding(newName: string): Promise<string> {
  const anyKey = crypto.getRandomValues(new Uint8Array(SECRET_KEY_BYTES));
  // This throws if there is an account already. Without this check, the code below would remove the
  // configuration of that account from memory.
  await UserConfigWrapperActions.init(anyKey, null);
  try {
    await UserConfigWrapperActions.setName(newName);
    return readStoredName();
  } finally {
    await UserConfigWrapperActions.free();
  }
}

function readStoredName(): string {
  const { name } = getCachedUserConfig();
  if (!name) throw new RetrieveDisplayNameError();
  return name;
}
