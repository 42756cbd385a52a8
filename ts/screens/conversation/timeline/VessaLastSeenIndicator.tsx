import { tr } from '../../../localization/locale_tools';
import styles from './timeline.module.css';

/** The line above the first message that was unread when the conversation was opened. */
export function VessaLastSeenIndicator() {
  return (
    <div id="unread-indicator" className={styles.unread}>
      <span>{tr('messageUnread')}</span>
    </div>
  );
}
