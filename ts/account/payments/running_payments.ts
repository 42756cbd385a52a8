import { NetworkTime } from '../../network/storage/network_time';
import { tell } from '../../shared/events';
import { finishBeforeClosing } from '../../util/unfinished_work';
import { formatNaira } from './amounts';
import { fail, type NairaFailure, type NairaResult } from './naira_result';
import type { StatementEntry } from './statement_entries';

/** The running payments by name. The value is null once the payment is in the list of stored payments. */
const running = new Map<string, StatementEntry | null>();

type Entry = Pick<StatementEntry, 'kind' | 'kobo' | 'counterparty'>;

/** Returns payments that have begun, but are not stored yet. */
export function listUnkeptPayments(): StatementEntry[] {
  return [...running.values()].filter(entry => entry !== null);
}

/**
 * Runs a payment. If the same payment is already running (say, its screen was closed and opened again),
 * refuses the new one instead of paying twice. `pay` has to call `onKept` when it begins to store the payment.
 * The application does not close before that.
 */
export async function payOnce(
  name: string,
  entry: Entry,
  pay: (onKept: () => void) => Promise<NairaResult<string>>,
): Promise<NairaResult<string>> {
  if (running.has(name)) return refuseRepeated(entry);
  const time = NetworkTime.now();
  running.set(name, { ...entry, id: `new:${name}`, time, status: 'pending' });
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

/** Returns the result of a payment that was not made, because an equal one is still open. */
export function refuseRepeated({ kobo, counterparty }: Entry): NairaFailure {
  const payment = `${formatNaira(kobo)} to ${counterparty}`;
  return {
    ...fail(
      `An earlier payment of ${payment} is still in progress, so this one wasn't made. To pay twice, wait until the first one has finished.`,
    ),
    isRepeated: true,
  };
}
