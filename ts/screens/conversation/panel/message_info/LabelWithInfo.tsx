import { tr } from '../../../../localization/locale_tools';
import { saveLogToDesktop } from '../../../../shared/page_logger';
import { CopyToClipboardIcon } from '../../../../ui/buttons/CopyToClipboard';
import { isDevProd } from '../../../../util/env_vars';
import styles from './message_info.module.css';

interface LabelWithInfoProps {
  label: string;
  info: string;
}

/** A label with its value. In development, a button copies the value. */
export function LabelWithInfo({ label, info }: LabelWithInfoProps) {
  return (
    <div className={styles.row}>
      <div className={styles.label}>{label}</div>
      <div className={styles.value}>
        <bdi>{info}</bdi>
        {isDevProd() && <CopyToClipboardIcon iconSize="small" copyContent={info} />}
      </div>
    </div>
  );
}

/** A label with an error. A click saves the log, which contains more details. */
export function ErrorWithInfo({ label, info }: LabelWithInfoProps) {
  return (
    <button
      type="button"
      className={`${styles.row} ${styles.danger}`}
      title={tr('helpReportABugExportLogsDescription')}
      onClick={saveLogToDesktop}
    >
      <div className={styles.label}>{label}</div>
      <div className={styles.value}>{info}</div>
    </button>
  );
}
