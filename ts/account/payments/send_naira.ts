/** Sends naira to another Zeltoline, the 11-digit number of an account. */
import { ourWalletAddress } from '../../network/account_service/keys';
import { walletAddressForZeltoline } from '../../network/lines/line_registry';
import { NetworkTime } from '../../network/storage/network_time';
import { log } from '../../util/logger';
import { koboToUnits } from './amounts';
import { isAddress, tokenBalance, transferData } from './chain';
import { ensureGas } from './ensure_gas';
import { keptTransfers } from './kept_payments';
import type { NairaConfig } from './naira_config';
import { BUSY, fail, type NairaResult, neutral, OFFLINE, PENDING, succeed } from './naira_result';
import { payOnce, refuseRepeated } from './running_payments';
import { type Outcome, sendKept } from './send_kept';
import { describeLine } from './statement_entries';

/**
 * Amounts are in kobo, 100 to the naira, so the limits are ₦1 and ₦10,000,000, as the error text
 * in `sendNaira` says.
 */
export const MIN_SEND_KOBO = 100;
export const MAX_SEND_KOBO = 1_000_000_000;

interface Payment {
  wallet: string;
  line: string;
  kobo: number;
  confirmedWallet?: string;
}

/**
 * Sends naira to a Zeltoline and returns the hash of the transaction. `confirmedWallet` is the recipient's
 * wallet that the user has confirmed. If the Zeltoline has another wallet now, the payment fails.
 */
export async function sendNaira(
  config: NairaConfig,
  line: string,
  kobo: number,
  onStep: (text: string) => void,
  confirmedWallet?: string,
): Promise<NairaResult<string>> {
  // Written as a negated range so that NaN, for which every comparison is false, is refused as
  // well.
  if (!(kobo >= MIN_SEND_KOBO && kobo <= MAX_SEND_KOBO)) {
    return fail('Enter an amount between ₦1 and ₦10,000,000');
  }
  const wallet = ourWalletAddress();
  if (!wallet) return fail('Restore your account with your private key first');
  const payment = { wallet, line, kobo, confirmedWallet };
  const entry = { kind: 'send', kobo, counterparty: describeLine(line) } as const;
  // An earlier transfer that is still open may yet arrive, so sending the same amount to the same
  // Zeltoline again could pay twice.
  if (isStillOpen(payment)) return refuseRepeated(entry);
  return payOnce(`${line} ${kobo}`, entry, onKept => pay(config, payment, onStep, onKept));
}

/**
 * Looks for a stored transfer with the same Zeltoline and the same amount that has no known
 * result. Transfers that are done or failed don't block a new one, nor does an open one of another
 * amount: after ₦500 is left open, ₦501 can still be sent.
 */
function isStillOpen({ wallet, line, kobo }: Payment): boolean {
  return keptTransfers
    .list(wallet)
    .some(kept => kept.state === 'open' && kept.line === line && kept.kobo === kobo);
}

/**
 * Makes all checks that can refuse the payment before `send` signs anything, so each early return
 * here leaves the naira untouched.
 */
async function pay(
  { token, decimals }: NairaConfig,
  payment: Payment,
  onStep: (text: string) => void,
  onKept: () => void,
): Promise<NairaResult<string>> {
  const { wallet, line, kobo, confirmedWallet } = payment;
  onStep('Finding their wallet…');
  // A failed lookup becomes undefined, which keeps "we couldn't ask" apart from an answer without
  // a wallet, handled further down.
  const receiver = await walletAddressForZeltoline(line).catch(() => undefined);
  if (receiver === undefined) return fail(OFFLINE, true);
  // Comes before the check for a missing wallet, so a Zeltoline that has lost its confirmed wallet
  // is refused here too.
  if (confirmedWallet && receiver !== confirmedWallet) {
    return fail('This Zeltoline has a new owner. No money left your wallet.');
  }
  if (!receiver || !isAddress(receiver)) return fail('That Zeltoline has no wallet yet');
  if (receiver.toLowerCase() === wallet) return fail("That's your own Zeltoline");
  const units = koboToUnits(kobo, decimals);
  const balance = await tokenBalance(token, wallet);
  if (balance === null) return fail(BUSY);
  if (balance < units) return fail('Your balance is too low');
  const problem = await ensureGas(wallet, onStep);
  if (problem) return problem;
  return describe(await send(token, transferData(receiver, units), payment, onStep, onKept));
}

/**
 * Stores the signed transfer before it goes out and records its result afterwards. If `save`
 * rejects, `sendAndWait` sends nothing.
 */
async function send(
  token: string,
  data: string,
  { wallet, line, kobo }: Payment,
  onStep: (text: string) => void,
  onKept: () => void,
): Promise<Outcome> {
  let signed = '';
  try {
    const outcome = await sendKept(token, data, onStep, {
      keep(hash, raw) {
        // Set before saving, so that the `finally` block can clear the mark even if `save` fails.
        signed = hash;
        // While the hash is marked as running, `forgetListed` in statement.ts keeps the stored
        // transfer, even if the service's history already lists it.
        keptTransfers.running.add(hash);
        const created = NetworkTime.now();
        onKept();
        return keptTransfers.save(wallet, { hash, raw, line, kobo, created, state: 'open' });
      },
      forget: hash => keptTransfers.remove(wallet, hash),
    });
    // An unsent transfer has no result to record, and `sendKept` has already tried to remove it.
    if (outcome.state !== 'unsent') {
      // If the result can't be stored now, `resumePayments` asks the chain for it again later.
      await keptTransfers
        .change(wallet, outcome.hash, { state: outcome.state })
        .catch(error => log.error('[payments] could not store the result of a transfer', error));
    }
    return outcome;
  } finally {
    // Also runs after an error. A mark left behind would keep `forgetListed` from ever removing
    // this transfer while the app runs.
    keptTransfers.running.delete(signed);
  }
}

/**
 * Turns the outcome into the user's answer. An open transfer gives `PENDING` rather than a
 * failure, since it may still arrive.
 */
function describe(outcome: Outcome): NairaResult<string> {
  switch (outcome.state) {
    case 'unsent':
      return fail(neutral(outcome.error) || BUSY);
    case 'failed':
      return fail("The transfer didn't go through. No money left your wallet.");
    case 'open':
      return PENDING;
    case 'done':
      return succeed(outcome.hash);
  }
}
