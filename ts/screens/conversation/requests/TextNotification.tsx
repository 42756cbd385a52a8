import { Localizer, type LocalizerProps } from '../../../ui/text/Localizer';
import styles from './requests.module.css';

interface TextNotificationProps {
  details: LocalizerProps;
  /** where the surroundings give the space */
  noExtraPadding?: boolean;
}

export function TextNotification({ details, noExtraPadding = false }: TextNotificationProps) {
  return (
    <div className={styles.notice} data-narrow={noExtraPadding} data-testid="control-message">
      <p>
        <Localizer {...details} />
      </p>
    </div>
  );
}
