import styles from './bubble.module.css';

/** The tip at the upper outer corner of the first bubble of a series. */
export function BubbleTail({ mine }: { mine: boolean }) {
  return (
    <svg
      className={mine ? styles.tailMine : styles.tailTheirs}
      viewBox="0 0 8 13"
      width={8}
      height={13}
      aria-hidden
    >
      <path d="M0 0h6.5c1.2 0 1.8 1.3 1 2.2C5 5 2 8.5 0 12z" />
    </svg>
  );
}
