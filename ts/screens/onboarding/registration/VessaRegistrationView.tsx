/*
 * Puts the onboarding, the toasts and the dialogs under one `Provider`, so that they share the
 * onboarding store. `ModalContainer` reads the state of each dialog and renders those that are
 * set; the dialogs call `useDispatch` and so must stay below the `Provider`.
 */
import { type ComponentType, Suspense, useEffect } from 'react';
import { Provider } from 'react-redux';
import { setSignInByLinking } from '../../../data/storage';
import type { DialogOptions } from '../../../shared/dialogs';
import { useOpenUrlModal } from '../../../store/dialogs/hooks';
import {
  onboardingStore,
  useQuitModalState,
  useTermsOfServicePrivacyModalState,
} from '../../../store/onboarding/store';
import { DialogStateContext } from '../../../ui/dialog/dialog_state';
import { VessaToastContainer } from '../../../ui/toasts/VessaToastContainer';
import { ZeltoOnboarding } from '../ZeltoOnboarding';
import { QuitModal } from './QuitModal';
import styles from './registration.module.css';
import { TermsOfServicePrivacyDialog } from './TermsOfServicePrivacyDialog';

interface DialogsOfOthers {
  OpenUrlModal: ComponentType<DialogOptions['openUrlModal']>;
}

/** The content of the main window as long as there is no account on this computer. */
export function VessaRegistrationView(dialogs: DialogsOfOthers) {
  // Runs once on mount. `void` discards the result of the call, since React would take a returned
  // value for a cleanup function.
  useEffect(() => void setSignInByLinking(false), []);
  return (
    <Provider store={onboardingStore}>
      <div className={styles.view}>
        <ZeltoOnboarding />
        <div className={styles.above}>
          <VessaToastContainer />
          <ModalContainer {...dialogs} />
        </div>
      </div>
    </Provider>
  );
}

function ModalContainer({ OpenUrlModal }: DialogsOfOthers) {
  const terms = useTermsOfServicePrivacyModalState();
  const link = useOpenUrlModal();
  const quit = useQuitModalState();
  // Escape closes only the dialog that the context names.
  const topModal = link ? 'openUrlModal' : 'confirmModal';
  // The dialogs don't exclude each other. If a link dialog opens over the terms, `topModal` is
  // `openUrlModal` and the terms stay open; once the link dialog is gone, it is `confirmModal`
  // again.
  return (
    <DialogStateContext value={{ topModal, isCallRinging: false }}>
      <Suspense>
        {terms && <TermsOfServicePrivacyDialog {...terms} />}
        {link && <OpenUrlModal {...link} />}
        {quit && <QuitModal {...quit} />}
      </Suspense>
    </DialogStateContext>
  );
}
