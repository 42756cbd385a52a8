import { SettingsKey } from '../data/settings_key';
import { Storage, setSignWithRecoveryPhrase } from '../data/storage';
import { ProfileManager } from '../messaging/profiles/profile_manager';
import type { ClaimedLine } from '../network/account_service/sign_up';
import { rememberZeltoAccount } from '../network/account_service/stored_sign_in';
import { log } from '../util/logger';
import { registerSingleDevice } from './account_manager';
import { setUpFromNothing } from './reset_registration';

/** Sets up a new account on this computer after the user has signed up. */
export async function startNewAccount(line: ClaimedLine, token: string): Promise<void> {
  await setUpFromNothing(async () => {
    const displayName = await findDisplayName(line.username);
    // A new account has no configuration on the network to wait for, so ours can be uploaded immediately.
    await Storage.put(SettingsKey.hasSyncedInitialConfigurationItem, Date.now());
    await setSignWithRecoveryPhrase(false);
    await rememberZeltoAccount(line.number, token);
    await registerSingleDevice(line.privateKey, 'english', displayName);
  });
}

/** Returns the name in the form that the account's configuration can store. */
async function findDisplayName(username: string): Promise<string> {
  try {
    return await ProfileManager.updateOurProfileDisplayNameOnboarding(username);
  } catch (error) {
    log.warn('[dudizuz onboarding] display name check failed', (error as Error).message);
    return username;
  }
}
