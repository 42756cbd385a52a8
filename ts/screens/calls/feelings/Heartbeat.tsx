/*
 * Gives the wrapper of its children the heartbeat style only while `$active` is true.
 */
import type { ReactNode } from 'react';
import styles from './feelings.module.css';

export function Heartbeat({ $active, children }: { $active: boolean; children: ReactNode }) {
  return <div className={$active ? styles.heartbeat : undefined}>{children}</div>;
}
