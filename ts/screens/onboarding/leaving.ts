import { getMainProcess } from '../../shared/main_process';
import { onboardingStore, updateQuitModal } from '../../store/onboarding/store';

/** While the account service works: what it does cannot be taken back, and may take its time. */
export function askToQuit(token: 'onboardingBackAccountCreation' | 'onboardingBackLoadAccount') {
  onboardingStore.dispatch(
    updateQuitModal({
      i18nMessage: { token },
      // what there is of the account goes, and the application begins anew
      onClickOk: async () => getMainProcess().notify('reset-database'),
    }),
  );
}
