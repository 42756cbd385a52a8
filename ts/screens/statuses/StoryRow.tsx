/*
 * Draws one row of a list as a single button, so that a click on the picture, the name or the
 * detail calls the same onClick.
 */
import type { ReactNode } from 'react';
import styles from './pane.module.css';

interface StoryRowProps {
  picture: ReactNode;
  name: string;
  detail: string;
  onClick: () => void;
}

export function StoryRow({ picture, name, detail, onClick }: StoryRowProps) {
  return (
    <button type="button" className={styles.row} onClick={onClick}>
      {picture}
      <span className={styles.words}>
        <b>{name}</b>
        <span>{detail}</span>
      </span>
    </button>
  );
}
