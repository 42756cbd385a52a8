import { useDebugMode } from '../../store/debug/slice';
import { useUserSettingsModal } from '../../store/dialogs/hooks';
import { onionPathModal, userSettingsModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';
import { useOurPkStr } from '../../store/user/selectors';
import { KbdShortcut } from '../../ui/keyboard/shortcuts';
import { Avatar } from '../common/avatar/Avatar';
import { AvatarSize } from '../common/avatar/avatar_size';
import { useKeyboardShortcut } from '../common/keyboard/use_keyboard_shortcut';
import { OnionStatusLight } from '../settings/onion_path/OnionStatusLight';
import { DebugMenuModalButton } from './DebugMenuModalButton';
import styles from './rail.module.css';

/** The lower end of the rail: the state of the network, and our picture, which opens the settings. */
export function RailFoot() {
  const dispatch = useAppDispatch();
  const isDebugMode = useDebugMode();
  const us = useOurPkStr();
  const isOpen = Boolean(useUserSettingsModal());
  const open = () => dispatch(userSettingsModal({ userSettingsPage: 'default' }));
  useKeyboardShortcut({
    shortcut: KbdShortcut.userSettingsModal,
    handler: () => (isOpen ? dispatch(userSettingsModal(null)) : open()),
  });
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
