import type { ReactNode } from 'react';
import type { LucideUnicode } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import styles from './notices.module.css';

interface NotificationBubbleProps {
  unicode?: LucideUnicode;
  children: ReactNode;
}

/** A notice between the messages: centred text in a rounded frame, with an optional icon. */
export function NotificationBubble({ unicode, children }: NotificationBubbleProps) {
  return (
    <div className={styles.pill}>
      {unicode && <LucideIcon unicode={unicode} iconSize="small" />}
      <span className={styles.pillText}>{children}</span>
      {unicode && <span className={styles.balance} />}
    </div>
  );
}
