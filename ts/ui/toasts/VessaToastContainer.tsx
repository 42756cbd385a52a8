import { useEffect } from 'react';
import { Slide, ToastContainer, toast } from 'react-toastify';
import { listen, type Notice, VessaToastType } from '../../shared/events';
import { focusVisibleCloseOutline } from '../buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { LucideIcon } from '../icons/LucideIcon';
import { VessaHtmlRenderer } from '../text/VessaHtmlRenderer';
import styles from './toasts.module.css';

const ICONS = {
  [VessaToastType.Info]: LUCIDE_ICONS_UNICODE.INFO,
  [VessaToastType.Success]: LUCIDE_ICONS_UNICODE.CHECK,
  [VessaToastType.Warning]: LUCIDE_ICONS_UNICODE.OCTAGON_X,
  [VessaToastType.Error]: LUCIDE_ICONS_UNICODE.TRIANGLE_ALERT,
};

/** Shows notices as toasts. Each window needs exactly one container. */
export function VessaToastContainer() {
  useEffect(() => {
    // Screen readers would read each notice a second time, with its button "close".
    document.querySelector('.Toastify')?.setAttribute('aria-live', 'off');
    const stopListening = listen('notice', showNotice);
    return () => {
      stopListening();
      entries.clear();
    };
  }, []);
  return (
    <ToastContainer
      className={styles.stack}
      role="group"
      toastClassName={styles.toast}
      position="bottom-right"
      autoClose={3000}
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

/**
 * How many toasts have closed, by the id of their notice. This number is part of the next toast's id. With
 * the same id, the library would ignore the new toast while the old one is fading out.
 */
const closedCounts = new Map<string, number>();
/** The notices that are shown or waiting, by toast id. */
const entries = new Map<string, { notice: Notice }>();

/** Closes notices such as "Message deleted", which would cover the message that the user sends next. */
export function closeSuccessNotices(): void {
  for (const [toastId, { notice }] of entries) {
    if (notice.type === VessaToastType.Success && toast.isActive(toastId)) toast.dismiss(toastId);
  }
}

function showNotice(notice: Notice) {
  const closedCount = closedCounts.get(notice.id) ?? 0;
  const toastId = `${notice.id} ${closedCount}`;
  const isShown = toast.isActive(toastId);
  const known = entries.get(toastId);
  if (known && !isShown) {
    // Change a waiting toast without calling the library. The library would count the toast twice, and after
    // some time show no toasts any more.
    known.notice = notice;
    return;
  }
  const entry = { notice };
  entries.set(toastId, entry);
  toast(() => <VessaToast {...entry.notice} toastId={toastId} />, {
    toastId,
    // The library shows toasts with an update id even if there are too many already. So waiting toasts get
    // none.
    updateId: isShown ? toastId : undefined,
    autoClose: notice.displayTimeMs ?? (notice.onToastClick && 10_000),
    onClose() {
      closedCounts.set(notice.id, closedCount + 1);
      entries.delete(toastId);
    },
  });
}

/** A notice that does something when it is clicked is a button, for the keyboard and for screen readers. */
function VessaToast({ toastId, description, type, onToastClick }: Notice & { toastId: string }) {
  const Body = onToastClick ? 'button' : 'div';
  return (
    <div role="alert" className={styles.alert}>
      <Body
        className={`${styles.body} ${focusVisibleCloseOutline}`}
        data-testid="vessa-toast"
        onClick={onToastClick}
        onFocus={() => toast.pause({ id: toastId })}
        onBlur={() => toast.play({ id: toastId })}
      >
        <LucideIcon unicode={ICONS[type] ?? ICONS.info} iconSize="huge" iconColor="currentColor" />
        <div dir="auto" className={`vessa-toast ${styles.text}`}>
          <VessaHtmlRenderer html={description} />
        </div>
      </Body>
    </div>
  );
}
