/*
 * Shows the keyboard shortcuts in a modal dialog, grouped under headings. Groups and rows are read
 * from KbdShortcutInformation, so a shortcut added to an existing group there appears here by
 * itself. The dialog is opened and closed through the store, and closing it means dispatching
 * null.
 */
import { Fragment } from 'react';
import { updateKeyboardShortcutsMenuModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { VessaWrapperModal, WrapperModalWidth } from '../../../ui/dialog/VessaWrapperModal';
import { ctrlKeyName, KbdShortcutInformation, type Shortcut } from '../../../ui/keyboard/shortcuts';
import styles from './keyboard_shortcuts.module.css';

/**
 * The key type follows KbdShortcutInformation, so a new group there does not compile until it has
 * a heading here.
 */
const HEADINGS: Record<keyof typeof KbdShortcutInformation, string> = {
  general: 'General',
  conversation: 'Conversation',
  message: 'Message',
  view: 'View',
};

export default function KeyboardShortcutsModal() {
  const dispatch = useAppDispatch();
  return (
    <VessaWrapperModal
      modalId="keyboardShortcutsModal"
      headerChildren={<ModalBasicHeader title="Keyboard Shortcuts" showExitIcon />}
      topAnchor="5vh"
      $contentMaxWidth={WrapperModalWidth.debug}
      shouldOverflow
      allowOutsideClick={false}
      onClose={() => dispatch(updateKeyboardShortcutsMenuModal(null))}
    >
      <KeyboardShortcutsModalContent />
    </VessaWrapperModal>
  );
}

function KeyboardShortcutsModalContent() {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
    <div className={styles.content} tabIndex={0}>
      {Object.entries(KbdShortcutInformation).map(([group, shortcuts]) => (
        <section key={group}>
          <h2>{HEADINGS[group as keyof typeof HEADINGS]}</h2>
          {shortcuts.map(shortcut => (
            <div key={shortcut.name} className={styles.row}>
              <bdi>{shortcut.name}</bdi>
              <Keys shortcut={shortcut} />
            </div>
          ))}
        </section>
      ))}
    </div>
  );
}

function Keys({ shortcut }: { shortcut: Shortcut }) {
  const { withCtrl, withAlt, withShift, keys } = shortcut;
  // A modifier that is not set leaves a falsy entry, which the filter below drops before the index
  // is counted, so no plus sign comes first. With withShift and keys ['g'], the row reads shift+g.
  // The text of a cap is also its React key, so it must not occur twice in one shortcut.
  const caps = [withCtrl && ctrlKeyName, withAlt && 'alt', withShift && 'shift', ...keys];
  return (
    <span className={styles.keys} dir="ltr">
      {caps.filter(Boolean).map((cap, index) => (
        <Fragment key={String(cap)}>
          {index > 0 && '+'}
          <kbd>{cap}</kbd>
        </Fragment>
      ))}
    </span>
  );
}
