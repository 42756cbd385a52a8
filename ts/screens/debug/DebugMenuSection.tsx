/*
 * Frames a group of controls at a limited width, and passes the choice between rows and a column
 * to the style sheet through the `data-wraps` attribute.
 */
import type { ReactNode } from 'react';
import { PanelButtonGroup } from '../../ui/panel_rows/PanelButton';
import styles from './debug.module.css';

interface DebugMenuSectionProps {
  /**
   * Without it, no heading is drawn.
   */
  title?: string;
  /** Arranges the content in rows instead of a column. */
  rowWrap?: boolean;
  children: ReactNode;
}

export function DebugMenuSection({ title, rowWrap = false, children }: DebugMenuSectionProps) {
  return (
    <PanelButtonGroup style={{ width: '100%', maxWidth: '550px' }}>
      <div className={styles.section} data-wraps={rowWrap}>
        {title && <h2>{title}</h2>}
        {children}
      </div>
    </PanelButtonGroup>
  );
}
