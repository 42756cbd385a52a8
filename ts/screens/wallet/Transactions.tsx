/*
 * Shows the wallet's statement with a button to refresh it. The entries, the error and the loading
 * flag come from the shared wallet state, and old entries stay visible below an error. Long lists
 * are virtualized: just the rows around the visible part exist, and padding on the list stands in
 * for the others. The row height is therefore needed both here and in the stylesheet, and the two
 * must agree.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { memo, useRef } from 'react';
import { formatNaira } from '../../account/payments/amounts';
import type { StatementEntry } from '../../account/payments/statement_entries';
import type { ProductIconName } from '../../ui/icons/product_icons';
import { ZeltoIcon } from '../../ui/icons/ZeltoIcon';
import { Card, IconChip, PillButton } from '../../ui/kit/kit';
import { listTime } from '../common/chat_texts';
import { useClock } from '../common/hooks/use_clock';
import { SignInButton } from './SignInButton';
import styles from './views.module.css';
import { refreshWallet, setWalletView, useWallet } from './wallet_state';

/** The height of a row, the same as in views.module.css. */
const ROW_HEIGHT = 66;
/**
 * Extra rows drawn beyond each edge of the visible part, so that quick scrolling doesn't show
 * blank space at once.
 */
const ROWS_AROUND = 30;

export function Transactions() {
  // Entries without `cfg` are labelled as last known.
  const { loading, cfg, entries } = useWallet();
  return (
    <>
      <div className={styles.heading}>
        <h2>Transactions</h2>
        {!cfg && entries && <small>last known</small>}
        <PillButton disabled={loading} onClick={refreshWallet}>
          <ZeltoIcon icon="syncAlt" size={18} />
          {loading ? 'Refreshing…' : 'Refresh'}
        </PillButton>
      </div>
      <Statement />
    </>
  );
}

/**
 * The order of the checks matters. No entries and no error means loading, an empty list without an
 * error means no transactions, and an error is shown in either case, together with any rows there
 * are.
 */
function Statement() {
  const { entries, error } = useWallet();
  if (!error && !entries) return <Card className={styles.note}>Loading…</Card>;
  if (!error && entries?.length === 0) return <NoTransactions />;
  return (
    <>
      {error && <Failure error={error} hasOldRows={Boolean(entries?.length)} />}
      {entries && entries.length > 0 && (
        <Card>
          <Entries entries={entries} />
        </Card>
      )}
    </>
  );
}

function Failure({ error, hasOldRows }: { error: string; hasOldRows: boolean }) {
  const { needsSignIn } = useWallet();
  return (
    <Card className={styles.note} role="status">
      {hasOldRows && <b>This statement may be out of date. </b>}
      {error}
      {needsSignIn && <SignInButton />}
    </Card>
  );
}

/** Renders only the rows near the visible part, since a statement can be long. */
function Entries({ entries }: { entries: StatementEntry[] }) {
  // The list itself doesn't scroll. It serves to find the ancestor that does.
  const list = useRef<HTMLUListElement>(null);
  const rows = useVirtualizer({
    count: entries.length,
    // This is the element to which ZeltoWalletMain gives the `main` class of the same stylesheet.
    // Without that class the virtualizer finds nothing to follow.
    getScrollElement: () => list.current?.closest(`.${styles.main}`) ?? null,
    estimateSize: () => ROW_HEIGHT,
    // Keys by id instead of index, so a row keeps its element when new entries shift its position.
    getItemKey: index => entries[index].id,
    overscan: ROWS_AROUND,
  });
  const drawn = rows.getVirtualItems();
  // If row 40 is the first one drawn, the padding is 40 × 66 = 2640 pixels. If row 79 of 100 is
  // the last, 6600 − 5280 = 1320 pixels remain below. The scrollbar thus behaves as if all rows
  // were there.
  const paddingTop = drawn[0]?.start ?? 0;
  const paddingBottom = rows.getTotalSize() - (drawn.at(-1)?.end ?? 0);
  // The start of today in local time, from which `listTime` works out the text for each row.
  const midnight = useClock(now => new Date(now).setHours(0, 0, 0, 0));
  return (
    <ul ref={list} className={styles.rows} style={{ paddingTop, paddingBottom }}>
      {drawn.map(({ key, index }) => (
        <Entry key={key} entry={entries[index]} time={listTime(entries[index].time, midnight)} />
      ))}
    </ul>
  );
}

function NoTransactions() {
  return (
    <Card className={styles.empty}>
      <IconChip $size={72}>
        <ZeltoIcon icon="swapHoriz" size={36} />
      </IconChip>
      <h3>No transactions yet</h3>
      <p>Money you add, send, receive and withdraw shows up here.</p>
      <PillButton onClick={() => setWalletView('add')}>Add money</PillButton>
    </Card>
  );
}

/**
 * Kinds that are not listed, such as `self`, get the `swapHoriz` icon.
 */
const ICONS: Record<string, ProductIconName> = {
  deposit: 'add',
  withdrawal: 'bank',
  send: 'northEast',
  receive: 'callReceived',
};

interface EntryProps {
  entry: StatementEntry;
  time: string;
}

/**
 * Scrolling renders the list again and again. A row is skipped as long as its entry is the same
 * object and its time the same string, which is why the time comes in as finished text.
 */
const Entry = memo(function Entry({ entry, time }: EntryProps) {
  const { kind, kobo, status, counterparty } = entry;
  // Every other kind, `self` included, gets a minus sign.
  const isCredit = kind === 'deposit' || kind === 'receive';
  // Separate the digits of the account number, so that only the bank's name is truncated.
  const [bank, digits = ''] = kind === 'withdrawal' ? counterparty.split(/(?= ••)/) : [];
  // `Some Bank ••1234` becomes `Some Bank` and ` ••1234`, since the lookahead keeps the space and
  // the dots with the digits. Other kinds have no bank, so their last line holds just the time.
  return (
    <li data-credit={isCredit} data-status={status}>
      <ZeltoIcon icon={ICONS[kind] ?? 'swapHoriz'} size={20} />
      <div className={styles.title}>
        <b>{titleOf(entry)}</b>
        <StatusPill status={status} />
      </div>
      <span className={styles.sum}>{(isCredit ? '+' : '\u2212') + formatNaira(kobo)}</span>
      <small>
        {bank && <span>{bank}</span>}
        {bank && `${digits} · `}
        {time}
      </small>
    </li>
  );
});

function titleOf({ kind, counterparty }: StatementEntry): string {
  switch (kind) {
    case 'deposit':
      return 'Added money';
    case 'withdrawal':
      return 'Withdrawal';
    case 'receive':
      return `From ${counterparty}`;
    case 'self':
      return 'Your own wallet';
    default:
      return `To ${counterparty}`;
  }
}

/**
 * A successful entry needs no label, and a status not named here counts as pending.
 */
function StatusPill({ status }: Pick<StatementEntry, 'status'>) {
  if (status === 'ok') return null;
  if (status === 'failed') return <i>Failed</i>;
  return <i>{status === 'refunded' ? 'Refunded' : 'Pending'}</i>;
}
