import { Localizer, type LocalizerProps } from '../../../ui/text/Localizer';
import styles from './requests.module.css';

interface TextNotificationProps {
  details: LocalizerProps;
  /** Set this if the parent already has a padding. */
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
