/*
 * Draws a small crown that takes its colour from the text colour of its span.
 */
import { VessaIcon } from '../../../ui/icons/VessaIcon';
import styles from './avatar.module.css';

/** Marks an admin. */
export function CrownIcon() {
  return (
    <span className={styles.crown}>
      <VessaIcon iconType="crown" iconSize="small" iconColor="currentColor" iconPadding="2px" />
    </span>
  );
}
