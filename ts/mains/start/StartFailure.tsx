/*
 * Draws the screen for an error that stopped the start: its cause, passed through `redactAll`, and
 * buttons to save the log and to restart. Both functions are read from `window` while drawing, so
 * they must be set before.
 */
import { tr } from '../../localization/locale_tools';
import { VessaButtonColor } from '../../shared/dialogs';
import { VessaButton } from '../../ui/buttons/VessaButton';
import { redactAll } from '../../util/privacy';
import styles from './start_failure.module.css';

/** Shown if the page cannot start. It does not offer a new account, which would delete the database. */
export function StartFailure({ error }: { error: unknown }) {
  // Any value can be thrown, not only an Error: a thrown text is shown as it is.
  const cause = error instanceof Error ? error.message : String(error);
  return (
    <main className={styles.view}>
      <img src="/images/vessa/vessa_icon.png" alt="" width={96} height={96} draggable={false} />
      <h1>{tr('errorUnknown')}</h1>
      <p className={styles.cause} dir="auto">
        {redactAll(cause)}
      </p>
      <div className={styles.buttons}>
        <VessaButton text={tr('helpReportABugExportLogs')} onClick={window.saveLog} />
        <VessaButton
          text={tr('restart')}
          buttonColor={VessaButtonColor.Primary}
          onClick={window.restart}
        />
      </div>
    </main>
  );
}
