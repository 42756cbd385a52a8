import { useEffect } from 'react';
import { Slide, ToastContainer, toast } from 'react-toastify';
import { listen, type Notice } from '../../shared/news';
import { isTestIntegration } from '../../util/env_vars';
import styles from './toasts.module.css';
import { VessaToast } from './VessaToast';

/** Shows the notices of its window, which has exactly one of these. */
export function VessaToastContainer() {
  useEffect(() => {
    const stopListening = listen('notice', showNotice);
    return () => {
      stopListening();
      entries.clear();
    };
  }, []);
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
/** By toast: what is shown, or waits until fewer others are. */
const entries = new Map<string, { notice: Notice }>();

function showNotice(notice: Notice) {
  const departed = departures.get(notice.id) ?? 0;
  const toastId = `${notice.id} ${departed}`;
  const isShown = toast.isActive(toastId);
  const known = entries.get(toastId);
  if (known && !isShown) {
    // the library would count it as one more, and in the end show none at all
    known.notice = notice;
    return;
  }
  const entry = { notice };
  entries.set(toastId, entry);
  toast(() => <VessaToast {...entry.notice} />, {
    toastId,
    // a toast with an update id is shown past the limit
    updateId: isShown ? toastId : undefined,
    autoClose: notice.displayTimeMs,
    onClose() {
      departures.set(notice.id, departed + 1);
      entries.delete(toastId);
    },
  });
}
