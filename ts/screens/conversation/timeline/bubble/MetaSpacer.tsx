import styles from './bubble.module.css';

/** An empty element at the end of a text, which leaves room for the time in the last line. */
export function MetaSpacer({ mine }: { mine: boolean }) {
  return <span className={mine ? styles.spacerMine : styles.spacerTheirs} />;
}
