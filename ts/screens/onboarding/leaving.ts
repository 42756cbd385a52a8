import { getMainProcess } from '../../shared/main_process';
import { onboardingStore, updateQuitModal } from '../../store/onboarding/store';

/** Asks before the user leaves while the account service is working, because its action can't be undone. */
export function askToQuit(token: 'onboardingBackAccountCreation' | 'onboardingBackLoadAccount') {
  onboardingStore.dispatch(
    updateQuitModal({
      i18nMessage: { token },
      // Deletes the incomplete account and restarts the application.
      onClickOk: async () => getMainProcess().notify('reset-database'),
    }),
  );
}
