import { getMainProcess } from '../../shared/main_process';
import { onboardingStore, updateQuitModal } from '../../store/onboarding/store';

/**
 * Call this if the user goes back while the account service is processing a request, which can't be undone.
 * If the user confirms, restarts the application. After a sign-up, which may have succeeded, keeps the new
 * Zeltoline for the login. Otherwise deletes the incomplete account.
 */
export function askToQuit(token: 'onboardingBackAccountCreation' | 'onboardingBackLoadAccount') {
  const action = token === 'onboardingBackAccountCreation' ? 'restart' : 'reset-database';
  onboardingStore.dispatch(
    updateQuitModal({
      i18nMessage: { token },
      onClickOk: async () => getMainProcess().notify(action),
    }),
  );
}
