/*
 * Draws a fixed hint with an icon and English texts, without props or state. ZeltoStatusMain also
 * falls back to it if a photo is to be composed but none is set.
 */
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import styles from './stage.module.css';

/** The content of the main panel while no status is open. */
export function EmptyStage() {
  return (
    <div className={styles.empty}>
      <ZeltoIcon icon="donutOutline" size={84} color="var(--zl-faint)" />
      <h1>Share status updates</h1>
      <p>
        Share photos and text that disappear after 24 hours. Click a contact to see their updates.
      </p>
      <p className={styles.note}>
        <ZeltoIcon icon="lock" size={13} />
        Your status updates are end-to-end encrypted
      </p>
    </div>
  );
}
