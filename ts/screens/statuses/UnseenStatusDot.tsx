import { useZeltoTab } from '../../store/section/selectors';
import { useHasUnseenStatus } from '../../store/statuses/status_hooks';
import styles from './pane.module.css';

/** On the rail, unless the statuses are open already. */
export function UnseenStatusDot() {
  const hasUnseen = useHasUnseenStatus();
  const isOpen = useZeltoTab() === 'status';
  return hasUnseen && !isOpen ? <span className={styles.dot} /> : null;
}
