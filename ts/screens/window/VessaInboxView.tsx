import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { tr } from '../../localization/locale_tools';
import { useFlagChanges } from '../../store/debug/slice';
import { useTopModalId } from '../../store/dialogs/hooks';
import { useAppSelector } from '../../store/hooks';
import { useIsMainInFront, useZeltoTab } from '../../store/section/selectors';
import type { InboxStore } from '../../store/store';
import { VessaButton } from '../../ui/buttons/VessaButton';
import { DialogStateContext } from '../../ui/dialog/dialog_state';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { VessaToastContainer } from '../../ui/toasts/VessaToastContainer';
import { useAppIsFocused } from '../common/hooks/use_app_is_focused';
import { BadgeCount } from './BadgeCount';
import { CallLayer } from './calls';
import './effects';
import { ModalContainer } from './ModalContainer';
import { RailFoot } from './RailFoot';
import { SECTIONS } from './sections';
import { UnsupportedMessageBanner } from './UnsupportedMessageBanner';
import { useWindowShortcuts } from './use_window_shortcuts';
import styles from './window.module.css';
import { ZeltoRail } from './ZeltoRail';

/** The main window. */
export function VessaInboxView({ store }: { store: InboxStore }) {
  return (
    <Provider store={store}>
      <DialogState>
        <div className={`inbox index ${styles.window}`}>
          <UnsupportedMessageBanner />
          <Sections />
        </div>
        <BadgeCount />
        <KeysAndFocus />
        <ModalContainer />
        <CallLayer />
        <VessaToastContainer />
      </DialogState>
    </Provider>
  );
}

/**
 * Handles shortcuts and the window's focus. This is a separate component, so that its updates don't redraw
 * the sections.
 */
function KeysAndFocus() {
  useAppIsFocused();
  useWindowShortcuts();
  return null;
}

function Sections() {
  const tab = useZeltoTab();
  // Redraws everything below when a feature flag changes.
  useFlagChanges();
  const { Pane, Main } = SECTIONS.find(section => section.tab === tab) ?? SECTIONS[0];
  return (
    <Halves>
      <ZeltoRail foot={<RailFoot />} />
      <div className={styles.pane}>
        <Part key={tab} name={`the pane of ${tab}`}>
          <Pane />
        </Part>
      </div>
      <main className={`vessa-conversation ${styles.main}`}>
        <Part key={tab} name={`the main panel of ${tab}`}>
          <Main />
        </Part>
      </main>
    </Halves>
  );
}

/** Shows the pane and the main panel side by side, or only one of them in a small window. */
function Halves({ children }: { children: ReactNode }) {
  const front = useIsMainInFront() ? 'main' : 'pane';
  return (
    <div className={styles.sections} data-front={front}>
      {children}
    </div>
  );
}

/** Keeps an error in one part from affecting the others, and tries to draw the part again. */
function Part({ name, children }: { name: string; children: ReactNode }) {
  return (
    <ErrorBoundary
      name={name}
      fallback={retry => (
        <div className={styles.failure}>
          <p>{tr('errorGeneric')}</p>
          <VessaButton text={tr('tryAgain')} onClick={retry} />
        </div>
      )}
    >
      {children}
    </ErrorBoundary>
  );
}

function DialogState({ children }: { children: ReactNode }) {
  const topModal = useTopModalId() ?? undefined;
  const isCallRinging = useAppSelector(state => state.call.ongoingCallStatus === 'incoming');
  return <DialogStateContext value={{ topModal, isCallRinging }}>{children}</DialogStateContext>;
}
