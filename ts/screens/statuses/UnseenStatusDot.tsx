import { useZeltoTab } from '../../store/section/selectors';
import { useHasUnseenStatus } from '../../store/statuses/status_hooks';
import styles from './pane.module.css';

/** A dot on the button that opens the statuses, if there are unseen ones and another section is open. */
export function UnseenStatusDot() {
  const hasUnseen = useHasUnseenStatus();
  const isOpen = useZeltoTab() === 'status';
  return hasUnseen && !isOpen ? <span className={styles.dot} /> : null;
}
