/*
 * Shows the balance, which can be masked, above our own account number with buttons to copy it or
 * show its QR code. The balance comes from the wallet state and the number from a separate hook,
 * so either can be missing while the other is there. A dash takes the place of whichever is
 * missing.
 */
import { useState } from 'react';
import { formatNaira } from '../../account/payments/amounts';
import { prettyZeltoline } from '../../network/lines/zeltoline';
import { ToastUtils } from '../../shared/notices';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { log } from '../../util/logger';
import { useOurZeltoline } from '../common/hooks/use_zeltoline';
import styles from './pane.module.css';
import { useOpenView } from './use_open_view';
import { useWallet } from './wallet_state';

export function BalanceCard() {
  // Kept in this component only, so the balance is visible again after a remount.
  const [isMasked, setIsMasked] = useState(false);
  const { balance } = useWallet();
  // The font size is computed from this text even while dots are shown, so masking doesn't change
  // the size.
  const amount = balance ? formatNaira(balance.kobo) : '₦—';
  return (
    <section className={styles.balance}>
      <div className={styles.line}>
        Available balance
        <button
          type="button"
          className={styles.eye}
          aria-label={isMasked ? 'Show balance' : 'Hide balance'}
          onClick={() => setIsMasked(!isMasked)}
        >
          <ZeltoIcon icon={isMasked ? 'visibilityOff' : 'visibility'} size={17} />
        </button>
        <span className={styles.currency}>NGN</span>
      </div>
      <output className={styles.amount} style={{ fontSize: fitAmount(amount) }}>
        {isMasked ? '₦••••' : amount}
      </output>
      <p className={styles.faint}>Naira wallet{balance?.live === false && ' · last known'}</p>
      <hr />
      <AccountNumber />
    </section>
  );
}

/** Returns a font size at which the amount fits into one line. */
function fitAmount(amount: string): number {
  // Up to 13 characters get the full 36 pixels, as 480 / 13 is still above 36. With 16 characters
  // the size drops to 30.
  return Math.min(36, Math.floor(480 / amount.length));
}

function AccountNumber() {
  const line = useOurZeltoline();
  const openView = useOpenView();
  // Copies the number as stored, not in the form shown on the card. If the clipboard refuses, the
  // error goes to the log and no toast appears.
  const copy = async () => {
    if (!line) return;
    try {
      await navigator.clipboard.writeText(line);
      ToastUtils.pushToastSuccess('copiedZeltoline', 'Zeltoline copied');
    } catch (error) {
      log.error('[wallet] could not copy the Zeltoline', error);
    }
  };
  return (
    <div className={styles.account}>
      <div>
        <p className={styles.faint}>Account number</p>
        <p className={styles.number}>{line ? prettyZeltoline(line) : '—'}</p>
        <p className={styles.faint}>Zeltoline · Zelto App</p>
      </div>
      <div className={styles.buttons}>
        <button
          type="button"
          className={styles.glass}
          aria-label="Receive"
          title="Show QR"
          onClick={() => openView('receive')}
        >
          <ZeltoIcon icon="qrCode" size={18} />
        </button>
        <button type="button" className={styles.glass} disabled={!line} onClick={copy}>
          <ZeltoIcon icon="contentCopy" size={16} />
          Copy
        </button>
      </div>
    </div>
  );
}
