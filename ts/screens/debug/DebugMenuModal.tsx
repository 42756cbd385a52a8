/*
 * Shows one of two pages in a dialog and keeps the choice in local state. The main page receives
 * `setPage` to switch to the playground, and the back button in the header, drawn only there,
 * leads back. Closing the dialog sets its state in the store to null.
 */
import { useState } from 'react';
import { updateDebugMenuModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';
import { ModalBasicHeader } from '../../ui/dialog/ModalBasicHeader';
import { ModalBackButton } from '../../ui/dialog/parts';
import { VessaWrapperModal, WrapperModalWidth } from '../../ui/dialog/VessaWrapperModal';
import styles from './debug.module.css';
import { DEBUG_MENU_PAGE, MainPage } from './MainPage';
import { PopoverPlaygroundPage } from './playground/PopoverPlaygroundPage';

/** A menu for developers. Its texts are English in every language. */
export default function DebugMenuModal() {
  const dispatch = useAppDispatch();
  const [page, setPage] = useState(DEBUG_MENU_PAGE.MAIN);
  // Any value other than `POPOVER` shows the main page, so a further page needs a branch of its
  // own here and in the content.
  const isPlayground = page === DEBUG_MENU_PAGE.POPOVER;
  return (
    <VessaWrapperModal
      modalId="debugMenuModal"
      onClose={() => dispatch(updateDebugMenuModal(null))}
      topAnchor="5vh"
      $contentMaxWidth={WrapperModalWidth.debug}
      shouldOverflow
      allowOutsideClick={false}
      headerChildren={
        <ModalBasicHeader
          title="Debug Menu"
          showExitIcon
          extraLeftButton={
            isPlayground && <ModalBackButton onClick={() => setPage(DEBUG_MENU_PAGE.MAIN)} />
          }
        />
      }
    >
      <div className={styles.menu} dir="ltr">
        {isPlayground ? <PopoverPlaygroundPage /> : <MainPage setPage={setPage} />}
      </div>
    </VessaWrapperModal>
  );
}
