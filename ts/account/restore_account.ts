/** Restores an account on this computer from its recovery words. */
import { setSignInByLinking, setSignWithRecoveryPhrase } from '../data/storage';
import { expectFirstMerge } from '../messaging/config_sync/first_merge';
import { normalizePrivateKey } from '../network/account_service/keys';
import type { AccountSignIn } from '../network/account_service/log_in';
import { rememberZeltoAccount } from '../network/account_service/stored_sign_in';
import { prettyZeltoline } from '../network/lines/zeltoline';
import { ONBOARDING_TIMES } from '../util/constants';
import { log } from '../util/logger';
import { raceAgainstTime } from '../util/promise';
import { registerSingleDevice, registrationDone, signInByLinkingDevice } from './account_manager';
import { resetRegistration, setUpFromNothing } from './reset_registration';

interface RestoredIdentity {
  accountId: string;
  displayName: string;
}

export async function restoreAccount(signIn: AccountSignIn, typedWords: string): Promise<void> {
  const { number, token, username } = signIn;
  await setUpFromNothing(async () => {
    const identity = await restoreIdentity(typedWords, username ?? prettyZeltoline(number));
    // Store the sign-in only now, because `restoreIdentity` may empty the database again, which
    // keeps just the zoom and the Zeltoline.
    await rememberZeltoAccount(number, token);
    await finishRestore(identity);
  });
}

/**
 * Sets up the account with the display name from the network, or with `fallbackName` if none is found in
 * time.
 */
async function restoreIdentity(
  typedWords: string,
  fallbackName: string,
): Promise<RestoredIdentity> {
  // This stands outside the `try`, so an error here ends the restore instead of counting as a
  // missing profile.
  const words = normalizePrivateKey(typedWords);
  const linking = new AbortController();
  try {
    const { pubKeyString, displayName } = await raceAgainstTime(
      signInByLinkingDevice(words, 'english', linking.signal),
      ONBOARDING_TIMES.RECOVERY_TIMEOUT,
      () => new Error('timed out'),
    );
    await setSignInByLinking(false);
    return { accountId: pubKeyString, displayName };
  } catch (error) {
    log.info('[dudizuz onboarding] no profile on the network yet:', (error as Error).message);
  }
  // The time-out only ends our waiting. Stop the linking too, before the reset, so that it can't
  // interfere with the account registered below.
  linking.abort();
  await resetRegistration();
  let accountId = '';
  // The callback only notes the id. `registrationDone` follows in `finishRestore`, as it does
  // after linking.
  await registerSingleDevice(words, 'english', fallbackName, async id => {
    accountId = id;
  });
  return { accountId, displayName: fallbackName };
}

/**
 * Completes both ways of restoring. Unlike `startNewAccount`, which notes the first configuration
 * as synced, this expects a merge, and does so before the registration is done.
 */
async function finishRestore({ accountId, displayName }: RestoredIdentity): Promise<void> {
  await setSignWithRecoveryPhrase(true);
  await expectFirstMerge();
  await registrationDone(accountId, displayName);
}
