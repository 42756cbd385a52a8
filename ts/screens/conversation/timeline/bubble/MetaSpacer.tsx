import styles from './bubble.module.css';

/** Ends the text of a bubble: keeps its last line clear of the time. */
export function MetaSpacer({ mine }: { mine: boolean }) {
  return <span className={mine ? styles.spacerMine : styles.spacerTheirs} />;
}
