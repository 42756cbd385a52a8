/** Payments that this computer has to finish. Without it, they may fail or take much longer. */
import { formatNaira } from './amounts';
import { keptTransfers, keptWithdrawals, type PendingWithdrawal } from './kept_payments';
import { listUnkeptPayments } from './running_payments';
import { describeAccount, describeLine, type StatementEntry } from './statement_entries';

export type OpenPayment = Pick<StatementEntry, 'kind' | 'kobo' | 'counterparty'>;

/** Those of every line that was signed in here. */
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

/** Such as "₦3,000.00 to Harmattan Bank ••6789". */
export function describeOpenPayment({ kobo, counterparty }: OpenPayment): string {
  return `${formatNaira(kobo)} to ${counterparty}`;
}

function isOpenWithdrawal(withdrawal: PendingWithdrawal): boolean {
  const isUntold = isUntoldBurn(withdrawal) && !withdrawal.burnFailed;
  return isUntold || keptWithdrawals.running.has(withdrawal.id);
}

export type SignedWithdrawal = PendingWithdrawal & { burnTx: string; burnRaw: string };

/** Its burn is signed, and the service has not heard that it is on the chain. */
export function isUntoldBurn(withdrawal: PendingWithdrawal): withdrawal is SignedWithdrawal {
  return Boolean(withdrawal.burnTx && withdrawal.burnRaw && !withdrawal.acked);
}
