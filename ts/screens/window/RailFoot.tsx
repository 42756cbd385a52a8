/*
 * Draws the controls below the gap in the rail and opens dialogs by dispatching to the store.
 * Whether a dialog is open is read back from the store, so the shortcuts toggle correctly even if
 * the dialog was closed elsewhere. The debug button is drawn in debug mode only, and its key
 * handler is registered by the button itself.
 */
import { getMainProcess } from '../../shared/main_process';
import { useDebugMode } from '../../store/debug/slice';
import { useDebugMenuModal, useUserSettingsModal } from '../../store/dialogs/hooks';
import { onionPathModal, updateDebugMenuModal, userSettingsModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';
import { useOurPkStr } from '../../store/user/selectors';
import { LUCIDE_ICONS_UNICODE } from '../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../ui/icons/VessaLucideIconButton';
import { KbdShortcut } from '../../ui/keyboard/shortcuts';
import { Avatar } from '../common/avatar/Avatar';
import { AvatarSize } from '../common/avatar/avatar_size';
import { useKeyboardShortcut } from '../common/keyboard/use_keyboard_shortcut';
import { OnionStatusLight } from '../settings/onion_path/OnionStatusLight';
import styles from './rail.module.css';
import { useDebugKey } from './use_debug_keys';

/** The lower end of the rail: the state of the network, and our picture, which opens the settings. */
export function RailFoot() {
  const dispatch = useAppDispatch();
  const isDebugMode = useDebugMode();
  const us = useOurPkStr();
  const isOpen = Boolean(useUserSettingsModal());
  const open = () => dispatch(userSettingsModal({ userSettingsPage: 'default' }));
  useKeyboardShortcut({
    shortcut: KbdShortcut.userSettingsModal,
    // The shortcut toggles: null closes the settings if they are open, otherwise they open at the
    // default page. A click on the picture only ever opens them.
    handler: () => (isOpen ? dispatch(userSettingsModal(null)) : open()),
  });
  // A fragment, so that these elements become direct children of the rail's nav, like its slots.
  return (
    <>
      {isDebugMode && <DebugMenuModalButton />}
      <OnionStatusLight inActionPanel handleClick={() => dispatch(onionPathModal({}))} />
      <button type="button" className={styles.profile} aria-label="Your profile" onClick={open}>
        <Avatar pubkey={us} size={AvatarSize.S} />
      </button>
    </>
  );
}

/**
 * Opens the debug menu. In development, a click with Shift opens a page that fills the test account with data
 * instead.
 */
function DebugMenuModalButton() {
  const dispatch = useAppDispatch();
  // The empty options object counts as open because it is truthy; only a missing value means
  // closed.
  const isOpen = Boolean(useDebugMenuModal());
  useDebugKey('d', () => dispatch(updateDebugMenuModal(isOpen ? null : {})));
  return (
    <VessaLucideIconButton
      unicode={LUCIDE_ICONS_UNICODE.SQUARE_CODE}
      iconSize="medium"
      ariaLabel="Debug menu"
      dataTestId="debug-menu-section"
      onClick={event => {
        if (event?.shiftKey) getMainProcess().notify('__qa_action');
        else dispatch(updateDebugMenuModal({}));
      }}
    />
  );
}
