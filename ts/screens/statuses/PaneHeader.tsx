/*
 * Draws the title of the status list and two buttons that start a new status. The photo button
 * clicks a hidden file input, and the chosen file is handed to the main panel together with the
 * request for the photo composer. The text button opens its composer directly.
 */
import { type MouseEvent, useRef } from 'react';
import type { ProductIconName } from '../../ui/icons/product_icons';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { LargeTitle } from '../../ui/kit/kit';
import styles from './pane.module.css';
import { useOpenInMain } from './use_open_in_main';

export function PaneHeader() {
  const openInMain = useOpenInMain();
  // The input is hidden, so this ref is the only way for the photo button to open the file dialog.
  const picker = useRef<HTMLInputElement>(null);
  return (
    <header className={styles.header}>
      <LargeTitle>Status</LargeTitle>
      <HeaderButton
        label="Photo status"
        tooltip="Photo"
        icon="photoCamera"
        // The second half of a double click would open the file dialog again.
        onClick={({ detail }) => detail < 2 && picker.current?.click()}
      />
      <input
        ref={picker}
        type="file"
        accept="image/*"
        hidden
        onChange={({ target }) => {
          // Read the file before the reset below, which also empties the input's list of files.
          // Without a chosen file, photo is undefined and nothing is opened.
          const [photo] = target.files ?? [];
          // Reset the input, so that the same file can be chosen again.
          target.value = '';
          // Setting open to null closes a status that is being watched. It would cover the
          // composer otherwise.
          if (photo) openInMain({ compose: 'photo', photo, open: null });
        }}
      />
      <HeaderButton
        label="Text status"
        tooltip="Text"
        icon="edit"
        onClick={() => openInMain({ compose: 'text', open: null })}
      />
    </header>
  );
}

interface HeaderButtonProps {
  label: string;
  tooltip: string;
  icon: ProductIconName;
  onClick: (event: MouseEvent) => void;
}

/**
 * The label is the name for screen readers, the tooltip is the shorter text shown on hover.
 */
function HeaderButton({ label, tooltip, icon, onClick }: HeaderButtonProps) {
  return (
    <button type="button" aria-label={label} title={tooltip} onClick={onClick}>
      <ZeltoIcon icon={icon} size={20} />
    </button>
  );
}
