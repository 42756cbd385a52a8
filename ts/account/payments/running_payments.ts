import { NetworkTime } from '../../network/storage/network_time';
import { tell } from '../../shared/news';
import { type NairaResult, PENDING } from './naira_result';
import type { StatementEntry } from './statement_entries';

/** By name. The entry is null once the payment is in one of the kept lists, which shows it from then on. */
const running = new Map<string, StatementEntry | null>();

/** Payments that have begun and are not in a kept list yet. */
export function listUnkeptPayments(): StatementEntry[] {
  return [...running.values()].filter(entry => entry !== null);
}

/**
 * Runs a payment. If the same payment is already running (say, its screen was closed and opened again),
 * returns `PENDING` instead of paying twice. `pay` calls `onKept` right before it keeps the payment.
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
  try {
    return await pay(() => running.set(name, null));
  } finally {
    running.delete(name);
    tell('paymentEnded');
  }
}
