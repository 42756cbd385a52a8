import { Localizer, type LocalizerProps } from '../../../ui/text/Localizer';
import styles from './requests.module.css';

interface TextNotificationProps {
  details: LocalizerProps;
  /** Shows the text in the middle of an empty chat. */
  isFloating?: boolean;
}

export function TextNotification({ details, isFloating = false }: TextNotificationProps) {
  return (
    <div className={styles.notice} data-floating={isFloating} data-testid="control-message">
      <p>
        <Localizer {...details} />
      </p>
    </div>
  );
}
