/*
 * Draws a translated heading between two rules, with the wording chosen by `accountType`, which
 * must be one of the keys of `LABELS`.
 */
import { tr } from '../../../localization/locale_tools';
import styles from './identity.module.css';

const LABELS = { ours: 'accountIdYours', theirs: 'accountId', blinded: 'blindedId' } as const;

/** The heading above an account id. */
export function AccountIdPill({ accountType }: { accountType: keyof typeof LABELS }) {
  return (
    <div className={styles.pill} data-testid="account-id-pill">
      <hr />
      <span>{tr(LABELS[accountType])}</span>
      <hr />
    </div>
  );
}
