import { useZeltoTab } from '../../store/section/selectors';
import { useHasUnseenStatus } from '../../store/statuses/status_hooks';
import styles from './pane.module.css';

/** Marks the section on the rail if there are unseen statuses, unless it is open. */
export function UnseenStatusDot() {
  const hasUnseen = useHasUnseenStatus();
  const isOpen = useZeltoTab() === 'status';
  return hasUnseen && !isOpen ? <span className={styles.dot} /> : null;
}
