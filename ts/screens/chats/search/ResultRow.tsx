/*
 * Makes any search result act as a button, with a click and the keys accepted by the shared
 * handler running the same `open`.
 */
import type { MouseEventHandler, ReactNode } from 'react';
import { createButtonOnKeyDownForClickEventHandler } from '../../../ui/keyboard/keys';
import styles from './search.module.css';

interface ResultRowProps {
  onOpen: () => Promise<void>;
  /**
   * If omitted, the row has no `data-unread` attribute; `false` is written out as the text
   * "false".
   */
  isUnread?: boolean;
  onContextMenu?: MouseEventHandler;
  children: ReactNode;
}

export function ResultRow({ onOpen, isUnread, onContextMenu, children }: ResultRowProps) {
  const open = () => void onOpen();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a space typed on a native button goes to the composer
    <div
      role="button"
      tabIndex={0}
      className={styles.row}
      data-unread={isUnread}
      onClick={open}
      onContextMenu={onContextMenu}
      onKeyDown={createButtonOnKeyDownForClickEventHandler(open)}
    >
      {children}
    </div>
  );
}
