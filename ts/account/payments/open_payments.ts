/**
 * Lists payments that this computer has to finish. If its data is deleted, they may fail or take much longer.
 */
import { formatNaira } from './amounts';
import { keptTransfers, keptWithdrawals, type PendingWithdrawal } from './kept_payments';
import { listUnkeptPayments } from './running_payments';
import { describeAccount, describeLine, type StatementEntry } from './statement_entries';

export type OpenPayment = Pick<StatementEntry, 'kind' | 'kobo' | 'counterparty'>;

/** Returns all open payments, also those of Zeltolines that are signed out now. */
export function listOpenPayments(): OpenPayment[] {
  const transfers = keptTransfers.listAll().filter(({ state }) => state === 'open');
  const withdrawals = keptWithdrawals.listAll().filter(isOpenWithdrawal);
  return [
    ...listUnkeptPayments(),
    ...transfers.map(({ kobo, line }) => ({
      kind: 'send' as const,
      kobo,
      counterparty: describeLine(line),
    })),
    ...withdrawals.map(({ kobo, bank = '', accountEnd = '' }) => ({
      kind: 'withdrawal' as const,
      kobo,
      counterparty: describeAccount(bank, accountEnd),
    })),
  ];
}

/** Returns a text such as "₦3,000.00 to Harmattan Bank ••6789". */
export function describeOpenPayment({ kobo, counterparty }: OpenPayment): string {
  return `${formatNaira(kobo)} to ${counterparty}`;
}

function isOpenWithdrawal(withdrawal: PendingWithdrawal): boolean {
  const isUnreported = hasUnreportedBurn(withdrawal) && !withdrawal.burnFailed;
  return isUnreported || keptWithdrawals.running.has(withdrawal.id);
}

type SignedWithdrawal = PendingWithdrawal & { burnTx: string; burnRaw: string };

/**
 * Returns true if the withdrawal's burn is signed but not yet reported to the service. The burn is the
 * transaction that destroys the withdrawn tokens.
 */
export function hasUnreportedBurn(withdrawal: PendingWithdrawal): withdrawal is SignedWithdrawal {
  return Boolean(withdrawal.burnTx && withdrawal.burnRaw && !withdrawal.acked);
}
