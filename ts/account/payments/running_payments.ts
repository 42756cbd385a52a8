import { NetworkTime } from '../../network/storage/network_time';
import { tell } from '../../shared/news';
import { finishBeforeClosing } from '../../util/unfinished_work';
import { type NairaResult, PENDING } from './naira_result';
import type { StatementEntry } from './statement_entries';

/** The running payments by name. The value is null once the payment is in the list of stored payments. */
const running = new Map<string, StatementEntry | null>();

/** Returns payments that have begun, but are not stored yet. */
export function listUnkeptPayments(): StatementEntry[] {
  return [...running.values()].filter(entry => entry !== null);
}

/**
 * Runs a payment. If the same payment is already running (say, its screen was closed and opened again),
 * returns `PENDING` instead of paying twice. `pay` has to call `onKept` when it begins to store the payment.
 * The application does not close before that.
 */
export async function payOnce(
  name: string,
  { kind, kobo, counterparty }: Pick<StatementEntry, 'kind' | 'kobo' | 'counterparty'>,
  pay: (onKept: () => void) => Promise<NairaResult<string>>,
): Promise<NairaResult<string>> {
  if (running.has(name)) return PENDING;
  const time = NetworkTime.now();
  running.set(name, { id: `new:${name}`, kind, kobo, counterparty, time, status: 'pending' });
  tell('paymentsChanged');
  let onKept = () => {};
  const kept = new Promise<void>(resolve => {
    onKept = resolve;
  });
  try {
    const payment = pay(() => {
      running.set(name, null);
      onKept();
    });
    finishBeforeClosing(Promise.race([payment, kept])).catch(() => {});
    return await payment;
  } finally {
    running.delete(name);
    tell('paymentEnded');
  }
}
