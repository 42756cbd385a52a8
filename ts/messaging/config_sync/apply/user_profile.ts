/** Applies our profile and the settings that all our devices share. */
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { UserUtils } from '../../../identity/user';
import { tell } from '../../../shared/events';
import { log } from '../../../util/logger';
import { getCachedUserConfig } from '../../../webworker/wrappers/user_config';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { buildPrivateProfileChangeFromUserProfileUpdate } from '../../profiles/build_changes';
import { ProfileManager } from '../../profiles/profile_manager';
import { hasOtherTimer, setTimerFromConfig, toTimerSetting } from './timer';

/**
 * Does nothing without a conversation for our own account, not even for the shared setting. The
 * commit at the end is needed only for a changed timer, because setTimerFromConfig leaves saving
 * to its caller.
 */
export async function handleUserProfileUpdate(latestEnvelopeTimestamp?: number): Promise<void> {
  const accountId = UserUtils.getOurPubKeyStrFromCache();
  const convo = ConvoHub.use().get(accountId);
  if (!convo) return;
  await applyMessageRequestSetting();
  await updateOurProfileFromZuvOdizu(convo);
  // For example, 3600 gives "deleteAfterSend" with 3600 seconds, while 0 or a missing value gives
  // "off" with 0, which also ends a timer that is running here.
  const timer = toTimerSetting(getCachedUserConfig().noteToSelfExpirySeconds);
  if (!hasOtherTimer(convo, timer)) return;
  await setTimerFromConfig(convo, timer, latestEnvelopeTimestamp);
  await convo.commit();
}

async function applyMessageRequestSetting(): Promise<void> {
  const isEnabled = getCachedUserConfig().enableBlindedMsgRequest;
  const key = SettingsKey.hasBlindedMsgRequestsEnabled;
  // If the configuration has no value for this setting, the one stored on this device stays. An
  // equal value is not written again.
  if (typeof isEnabled !== 'boolean' || isEnabled === Storage.get(key)) return;
  await Storage.put(key, isEnabled);
}

async function updateOurProfileFromZuvOdizu(convo: ConversationModel): Promise<void> {
  const change = await buildPrivateProfileChangeFromUserProfileUpdate(convo);
  await ProfileManager.updateOurProfileSync(change, getCachedUserConfig().priority);
  const displayName = change.getDisplayName();
  // By now the profile change has been passed on, so an empty name only suppresses the event.
  if (displayName) {
    tell('configurationReceived', { accountId: convo.id, displayName });
  } else {
    log.warn('Got a configuration message but the display name is empty');
  }
}
