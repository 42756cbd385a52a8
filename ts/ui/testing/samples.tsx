/*
 * Lays out the gallery's samples: a titled section holds a group of them, and a captioned box puts
 * a text after a single one.
 */
import type { ReactNode } from 'react';
import styles from './gallery.module.css';

/** A row of samples under a title. */
export function Samples({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className={styles.group}>
      <h2>{title}</h2>
      <div className={styles.samples}>{children}</div>
    </section>
  );
}

export function Captioned({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <div className={styles.captioned}>
      {children}
      {caption}
    </div>
  );
}
