import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { useTopModalId } from '../../store/dialogs/hooks';
import { useAppSelector } from '../../store/hooks';
import { useZeltoTab } from '../../store/section/selectors';
import type { InboxStore } from '../../store/store';
import { DialogStateContext } from '../../ui/dialog/dialog_state';
import { VessaToastContainer } from '../../ui/toasts/VessaToastContainer';
import { useAppIsFocused } from '../common/hooks/use_app_is_focused';
import './effects';
import { ModalContainer } from './ModalContainer';
import { RailFoot } from './RailFoot';
import { SECTIONS } from './sections';
import { UnsupportedMessageBanner } from './UnsupportedMessageBanner';
import { useWindowShortcuts } from './use_window_shortcuts';
import styles from './window.module.css';
import { ZeltoRail } from './ZeltoRail';

/** The main window of whoever has an account. */
export function VessaInboxView({ store }: { store: InboxStore }) {
  return (
    <Provider store={store}>
      <DialogState>
        <div className={`inbox index ${styles.window}`}>
          <UnsupportedMessageBanner />
          <div className={styles.sections}>
            <Sections />
          </div>
        </div>
        <ModalContainer />
        <VessaToastContainer />
      </DialogState>
    </Provider>
  );
}

function Sections() {
  useAppIsFocused();
  useWindowShortcuts();
  const tab = useZeltoTab();
  const { Pane, Main } = SECTIONS.find(section => section.tab === tab) ?? SECTIONS[0];
  return (
    <>
      <div className={styles.gutter}>
        <ZeltoRail foot={<RailFoot />} />
        <div className={styles.pane}>
          <Pane />
        </div>
      </div>
      <main className={`vessa-conversation ${styles.main}`}>
        <Main />
      </main>
    </>
  );
}

function DialogState({ children }: { children: ReactNode }) {
  const topModal = useTopModalId() ?? undefined;
  const isCallRinging = useAppSelector(state => state.call.ongoingCallStatus === 'incoming');
  return <DialogStateContext value={{ topModal, isCallRinging }}>{children}</DialogStateContext>;
}
