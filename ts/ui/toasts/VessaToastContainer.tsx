import { useEffect } from 'react';
import { Slide, ToastContainer, toast } from 'react-toastify';
import { listen } from '../../shared/news';
import type { Notice } from '../../shared/notices';
import { isTestIntegration } from '../../util/env_vars';
import styles from './toasts.module.css';
import { VessaToast } from './VessaToast';

/** Shows the notices of its window, which has exactly one of these. */
export function VessaToastContainer() {
  useEffect(() => listen('notice', showNotice), []);
  return (
    <ToastContainer
      className={styles.stack}
      toastClassName={styles.toast}
      position="bottom-right"
      autoClose={isTestIntegration() ? 1000 : 3000}
      hideProgressBar
      newestOnTop
      closeOnClick
      pauseOnHover
      pauseOnFocusLoss={false}
      draggable={false}
      transition={Slide}
      limit={5}
      icon={false}
      rtl={false}
    />
  );
}

function showNotice({ id, displayTimeMs, ...notice }: Notice) {
  toast(<VessaToast {...notice} />, {
    toastId: id,
    // a toast with an update id is shown past the limit
    updateId: toast.isActive(id) ? id : undefined,
    autoClose: displayTimeMs,
  });
}
