import { type ReactNode, useEffect, useRef } from 'react';
import { Provider } from 'react-redux';
import { tr } from '../../localization/locale_tools';
import { getHasOngoingCall } from '../../store/calls/selectors';
import { useFlagChanges } from '../../store/debug/slice';
import { useTopModalId } from '../../store/dialogs/hooks';
import { useAppDispatch, useAppSelector } from '../../store/hooks';
import { useIsMainInFront, useZeltoTab } from '../../store/section/selectors';
import type { InboxStore } from '../../store/store';
import { VessaButton } from '../../ui/buttons/VessaButton';
import { DialogStateContext } from '../../ui/dialog/dialog_state';
import { ErrorBoundary } from '../../ui/ErrorBoundary';
import { VessaToastContainer } from '../../ui/toasts/VessaToastContainer';
import { UnsentPayments } from '../wallet/transfers/UnsentPayments';
import { CallButtonsInDialog, CallLayer } from './calls';
import './effects';
import throttle from 'lodash/throttle.js';
import { getMainProcess } from '../../shared/main_process';
import { useGlobalUnreadMessageCount } from '../../store/conversations/list';
import { sectionActions } from '../../store/section/slice';
import { DURATION } from '../../util/constants';
import { Announcer } from './Announcer';
import { ModalContainer } from './ModalContainer';
import { RailFoot } from './RailFoot';
import { SECTIONS } from './sections';
import { UnsupportedMessageBanner } from './UnsupportedMessageBanner';
import { useWindowShortcuts } from './use_window_shortcuts';
import styles from './window.module.css';
import { ZeltoRail } from './ZeltoRail';

const tellDesktop = throttle(
  (count: number) => getMainProcess().notify('update-badge-count', count),
  2 * DURATION.SECONDS,
);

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
        <Announcer />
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
  // Draws this component again when a feature flag changes.
  useFlagChanges();
  const { Pane, Main } = SECTIONS.find(section => section.tab === tab) ?? SECTIONS[0];
  const pane = useRef<HTMLDivElement>(null);
  // After the start, screen readers read the title and go on from there.
  useEffect(() => {
    if (document.activeElement === document.body) pane.current?.querySelector('h1')?.focus();
  }, []);
  return (
    <Halves>
      <ZeltoRail foot={<RailFoot />} />
      <div ref={pane} className={styles.pane}>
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
  const sections = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the visible half changes
  useEffect(() => {
    if (sections.current) rescueFocus(sections.current);
  }, [front]);
  return (
    <>
      <UnsentPayments sections={sections} />
      <div ref={sections} className={styles.sections} data-front={front}>
        {children}
      </div>
    </>
  );
}

/**
 * In a small window, moves the focus to the visible half (pane or main panel) if the half that had the focus
 * is now hidden.
 */
function rescueFocus(sections: HTMLElement): void {
  const halves = [...sections.querySelectorAll(`.${styles.pane}, .${styles.main}`)];
  const isVisible = (half: Element) => half.checkVisibility({ visibilityProperty: true });
  const hidden = halves.find(half => !isVisible(half));
  const { activeElement } = document;
  if (!hidden || !(activeElement === document.body || hidden.contains(activeElement))) return;
  const controls = halves.find(isVisible)?.querySelectorAll<HTMLElement>('button, input, textarea');
  [...(controls ?? [])].find(control => !control.matches(':disabled'))?.focus();
}

/**
 * If a part of the window throws an error while rendering, the other parts stay. A button draws the broken
 * part again.
 */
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
  const callButtons = useAppSelector(getHasOngoingCall) && <CallButtonsInDialog />;
  return (
    <DialogStateContext value={{ topModal, isCallRinging, callButtons }}>
      {children}
    </DialogStateContext>
  );
}

/** Tells the store whether the window has the focus. */
function useAppIsFocused(): void {
  const dispatch = useAppDispatch();
  useEffect(() => {
    const report = () => dispatch(sectionActions.setIsAppFocused(document.hasFocus()));
    report();
    window.addEventListener('focus', report);
    window.addEventListener('blur', report);
    return () => {
      window.removeEventListener('focus', report);
      window.removeEventListener('blur', report);
    };
  }, [dispatch]);
}

/** Shows the number of unread messages on the application's icon. */
function BadgeCount() {
  const count = useGlobalUnreadMessageCount();
  useEffect(() => {
    tellDesktop(count);
  }, [count]);
  return null;
}
