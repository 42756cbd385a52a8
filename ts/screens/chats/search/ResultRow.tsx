import type { ReactNode } from 'react';
import { createButtonOnKeyDownForClickEventHandler } from '../../../ui/keyboard/keys';
import styles from './search.module.css';

interface ResultRowProps {
  onOpen: () => Promise<void>;
  isUnread?: boolean;
  children: ReactNode;
}

export function ResultRow({ onOpen, isUnread, children }: ResultRowProps) {
  const open = () => void onOpen();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a space typed on a native button goes to the composer
    <div
      role="button"
      tabIndex={0}
      className={styles.row}
      data-unread={isUnread}
      onClick={open}
      onKeyDown={createButtonOnKeyDownForClickEventHandler(open)}
    >
      {children}
    </div>
  );
}
