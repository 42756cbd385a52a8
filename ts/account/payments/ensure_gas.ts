/** The chain charges a fee for each transaction. The account service sends us the coins for it. */
import { DURATION } from '../../util/constants';
import { repeatUntilTrue } from '../../util/retry';
import { gasPrice, nativeBalance, receipt } from './chain';
import { BUSY, fail, type NairaFailure, OFFLINE } from './naira_result';
import { api, textOf } from './payments_api';

const LOW_GAS = 150_000n;
const ENOUGH_GAS = 80_000n;
const PAUSE = 2 * DURATION.SECONDS;
const RECEIPT_ATTEMPTS = 30;
const BALANCE_ATTEMPTS = 5;

/**
 * Requests coins for the fee if the wallet has too few. Returns null if it can pay the fee, otherwise the
 * reason why not.
 */
export async function ensureGas(
  wallet: string,
  onStep: (text: string) => void,
): Promise<NairaFailure | null> {
  const price = await gasPrice();
  if (price === null) return fail(OFFLINE, true);
  const balance = await nativeBalance(wallet);
  if (balance === null) return fail(BUSY);
  if (balance >= LOW_GAS * price) return null;
  onStep('Preparing…');
  const answer = await api('POST', '/zeltox/gas', {});
  if (!answer.ok && answer.needsSignIn) return answer;
  if (!answer.ok) return answer.offline ? fail(OFFLINE, true) : fail(BUSY);
  const hash = textOf(answer.value.tx_hash);
  if (answer.value.funded && hash && !(await isCarriedOut(hash))) return fail(BUSY);
  const canPay = async () => ((await nativeBalance(wallet)) ?? 0n) >= ENOUGH_GAS * price;
  const isFunded = await repeatUntilTrue(canPay, { attempts: BALANCE_ATTEMPTS, pause: PAUSE });
  return isFunded ? null : fail(BUSY);
}

/**
 * Waits for the transaction and returns false if it has failed. After the time-out it returns true, since the
 * caller checks the balance anyway.
 */
async function isCarriedOut(hash: string): Promise<boolean> {
  const ended = await repeatUntilTrue(() => receipt(hash), {
    attempts: RECEIPT_ATTEMPTS,
    pause: PAUSE,
  });
  return ended?.ok ?? true;
}
