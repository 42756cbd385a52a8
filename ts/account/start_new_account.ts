import { SettingsKey } from '../data/settings_key';
import { Storage, setSignWithRecoveryPhrase } from '../data/storage';
import { ProfileManager } from '../messaging/profiles/profile_manager';
import type { ClaimedLine } from '../network/account_service/sign_up';
import { rememberZeltoAccount } from '../network/account_service/stored_sign_in';
import { log } from '../util/logger';
import { registerSingleDevice } from './account_manager';
import { setUpFromNothing } from './reset_registration';

/** Sets up on this computer what somebody has signed up for. */
export async function startNewAccount(line: ClaimedLine, token: string): Promise<void> {
  await setUpFromNothing(async () => {
    const displayName = await findDisplayName(line.username);
    // nobody else has changed anything yet, so ours may go out at once
    await Storage.put(SettingsKey.hasSyncedInitialConfigurationItem, Date.now());
    await setSignWithRecoveryPhrase(false);
    await rememberZeltoAccount(line.number, token);
    // from the end of this on, the computer has an account
    await registerSingleDevice(line.privateKey, 'english', displayName);
  });
}

/** As the configuration takes it. */
async function findDisplayName(username: string): Promise<string> {
  try {
    return await ProfileManager.updateOurProfileDisplayNameOnboarding(username);
  } catch (error) {
    log.warn('[dudizuz onboarding] display name check failed', (error as Error).message);
    return username;
  }
}
