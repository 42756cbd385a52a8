import { getMainProcess } from '../../shared/main_process';
import { onboardingStore, updateQuitModal } from '../../store/onboarding/store';

/**
 * Call this if the user goes back while the account service is processing a request, which can't be undone.
 * If the user confirms, deletes the incomplete account and restarts the application.
 */
export function askToQuit(token: 'onboardingBackAccountCreation' | 'onboardingBackLoadAccount') {
  onboardingStore.dispatch(
    updateQuitModal({
      i18nMessage: { token },
      onClickOk: async () => getMainProcess().notify('reset-database'),
    }),
  );
}
