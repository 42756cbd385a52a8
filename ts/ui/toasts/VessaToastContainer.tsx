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

/** How often the notice of an id has gone. One that still slides out keeps its id, and would swallow the next. */
const departures = new Map<string, number>();

function showNotice({ id, displayTimeMs, ...notice }: Notice) {
  const departed = departures.get(id) ?? 0;
  const toastId = `${id} ${departed}`;
  toast(<VessaToast {...notice} />, {
    toastId,
    // a toast with an update id is shown past the limit
    updateId: toast.isActive(toastId) ? toastId : undefined,
    autoClose: displayTimeMs,
    onClose: () => departures.set(id, departed + 1),
  });
}
