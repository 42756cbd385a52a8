import { getMainProcess } from '../../shared/main_process';
import { onboardingStore, updateQuitModal } from '../../store/onboarding/store';

/**
 * Asks for confirmation if the user goes back while the account service is processing a request. The request
 * can't be undone, so going back deletes the incomplete account and restarts the application.
 */
export function askToQuit(token: 'onboardingBackAccountCreation' | 'onboardingBackLoadAccount') {
  onboardingStore.dispatch(
    updateQuitModal({
      i18nMessage: { token },
      onClickOk: async () => getMainProcess().notify('reset-database'),
    }),
  );
}
