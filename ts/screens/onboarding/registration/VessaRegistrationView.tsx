import { useEffect } from 'react';
import { setSignInByLinking } from '../../../data/storage';
import { VessaToastContainer } from '../../../ui/toasts/VessaToastContainer';
import { ZeltoOnboarding } from '../ZeltoOnboarding';
import styles from './registration.module.css';

/** The main window as long as there is no account on this computer. */
export function VessaRegistrationView() {
  useEffect(() => void setSignInByLinking(false), []);
  return (
    <div className={styles.view}>
      <ZeltoOnboarding />
      <VessaToastContainer />
    </div>
  );
}
