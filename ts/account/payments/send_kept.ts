/** Stores a transaction, then sends it. */
import { log } from '../../util/logger';
import { sendAndWait } from './send_and_wait';

export type Outcome =
  /** "unsent": the transaction was not sent and never will be. "open": it may still move money. */
  { state: 'unsent'; error: string } | { state: 'open' | 'done' | 'failed'; hash: string };

interface Keeper {
  keep(hash: string, raw: string): Promise<void>;
  forget(hash: string): Promise<void>;
}

export async function sendKept(
  to: string,
  data: string,
  onStep: (text: string) => void,
  { keep, forget }: Keeper,
): Promise<Outcome> {
  let signed = '';
  let isKept = false;
  const { hash, error, hasReverted } = await sendAndWait(to, data, onStep, async (newHash, raw) => {
    signed = newHash;
    await keep(newHash, raw);
    isKept = true;
  });
  if (hash) {
    if (!error) return { state: 'done', hash };
    return { state: hasReverted ? 'failed' : 'open', hash };
  }
  try {
    if (signed) await forget(signed);
  } catch (problem) {
    log.error('[payments] could not remove a stored transaction that was not sent', problem);
    // The transaction is still stored and will be sent after the next start, so the payment is still open.
    if (isKept) return { state: 'open', hash: signed };
  }
  return { state: 'unsent', error: error ?? '' };
}
