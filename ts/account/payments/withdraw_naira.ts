/**
 * Sends naira to a bank account:
 * 1. The service says how many units of the token we have to destroy.
 * 2. We destroy them on the chain. This transaction is called the burn.
 * 3. We report the burn to the service, which then pays out.
 *
 * If a burn is never reported, the money is lost.
 */
import { ourWalletAddress } from '../../network/account_service/keys';
import { readServiceTime } from '../../network/account_service/service_time';
import { zeltoAccount } from '../../network/account_service/stored_sign_in';
import { NetworkTime } from '../../network/storage/network_time';
import { log } from '../../util/logger';
import { uuidV4 } from '../../util/uuid';
import { amountText, koboToUnits } from './amounts';
import type { NairaBank } from './banks';
import { burnData, tokenBalance } from './chain';
import { ensureGas } from './ensure_gas';
import {
  keptWithdrawals,
  type PendingWithdrawal,
  type WithdrawalRequest,
  withdrawalRequests,
} from './kept_payments';
import type { NairaConfig } from './naira_config';
import { BUSY, fail, type NairaResult, neutral, succeed, UNAVAILABLE } from './naira_result';
import { api, type Body, textOf } from './payments_api';
import { payOnce } from './running_payments';
import { sendKept } from './send_kept';
import { describeAccount } from './statement_entries';

export const MIN_WITHDRAW_KOBO = 10_000;
export const MAX_WITHDRAW_KOBO = 500_000_000;

type OnStep = (text: string) => void;

/**
 * Makes a withdrawal and returns its id at the account service. Never takes more from the wallet than `kobo`,
 * the amount that the user has confirmed.
 */
export async function withdrawNaira(
  config: NairaConfig,
  kobo: number,
  bank: NairaBank,
  accountNumber: string,
  accountName: string,
  onStep: OnStep,
): Promise<NairaResult<string>> {
  if (!(kobo >= MIN_WITHDRAW_KOBO && kobo <= MAX_WITHDRAW_KOBO)) {
    return fail('Enter an amount between ₦100 and ₦5,000,000');
  }
  const counterparty = describeAccount(bank.name, accountNumber);
  const entry = { kind: 'withdrawal', kobo, counterparty } as const;
  return payOnce(`${bank.code} ${accountNumber} ${kobo}`, entry, async onKept => {
    onStep('Submitting…');
    // Read our Zeltoline now: withdrawals are stored for each Zeltoline, and the user may switch accounts
    // before the server answers.
    const line = zeltoAccount()?.zeltoline ?? '';
    const request: WithdrawalRequest = {
      id: uuidV4(),
      kobo,
      bank: bank.name,
      accountEnd: accountNumber.slice(-4),
      created: readServiceTime(),
    };
    withdrawalRequests.running.add(request.id);
    try {
      await withdrawalRequests.save(line, request);
      const answer = await api('POST', '/naira/withdrawals', {
        amount: amountText(kobo),
        bank_code: bank.code,
        account_number: accountNumber,
        account_name: accountName,
      });
      if (!answer.ok) {
        // The service has refused the withdrawal and stored nothing, so we no longer need our record of the
        // request.
        if (answer.isRefusal) await withdrawalRequests.remove(line, request.id);
        return answer;
      }
      onKept();
      return await burn(config, line, request, answer.value, onStep);
    } catch (error) {
      // No money has left the wallet, because tokens are destroyed only after the withdrawal was stored.
      log.error('[payments] could not store a withdrawal', error);
      return fail(UNAVAILABLE);
    } finally {
      withdrawalRequests.running.delete(request.id);
    }
  });
}

async function burn(
  { token, decimals }: NairaConfig,
  line: string,
  request: WithdrawalRequest,
  submitted: Body,
  onStep: OnStep,
): Promise<NairaResult<string>> {
  const id = textOf(submitted.id);
  const burnUnits = textOf(submitted.burn_units);
  const isUsable = id && /^\d*[1-9]\d*$/.test(burnUnits);
  if (!isUsable || BigInt(burnUnits) > koboToUnits(request.kobo, decimals))
    return fail(UNAVAILABLE);

  const withdrawal: PendingWithdrawal = {
    kobo: request.kobo,
    bank: request.bank,
    accountEnd: request.accountEnd,
    id,
    status: textOf(submitted.status).toLowerCase() || 'awaiting_burn',
    burnUnits,
    burnTx: null,
    burnRaw: null,
    acked: false,
    burnFailed: false,
    created: NetworkTime.now(),
  };
  keptWithdrawals.running.add(id);
  try {
    await keptWithdrawals.save(line, withdrawal);
    await withdrawalRequests.remove(line, request.id);
    return await completeBurn(token, line, withdrawal, onStep);
  } finally {
    keptWithdrawals.running.delete(id);
  }
}

async function completeBurn(
  token: string,
  line: string,
  withdrawal: PendingWithdrawal,
  onStep: OnStep,
): Promise<NairaResult<string>> {
  const { id } = withdrawal;
  const units = BigInt(withdrawal.burnUnits);
  const wallet = ourWalletAddress();
  if (!wallet) return fail(UNAVAILABLE);
  const balance = await tokenBalance(token, wallet);
  if (balance === null) return fail(BUSY);
  if (balance < units) return fail('Your balance is too low for this withdrawal');
  const problem = await ensureGas(wallet, onStep);
  if (problem) return problem;

  const outcome = await sendKept(token, burnData(units), onStep, {
    keep: (burnTx, burnRaw) => keptWithdrawals.save(line, { ...withdrawal, burnTx, burnRaw }),
    forget: () => keptWithdrawals.save(line, withdrawal),
  });
  if (outcome.state === 'unsent') return fail(neutral(outcome.error) || BUSY);
  if (outcome.state === 'failed') {
    await keptWithdrawals.change(line, id, { burnFailed: true });
    return fail("The withdrawal couldn't be completed. No money left your wallet — try again.");
  }
  onStep('Confirming with your bank…');
  await submitBurn(line, id, outcome.state === 'done');
  return succeed(id);
}

/**
 * Tells the service that the tokens for a withdrawal were destroyed. Unless `isOnChain` is set, this is
 * repeated later.
 */
export async function submitBurn(line: string, id: string, isOnChain: boolean): Promise<void> {
  const burnTx = keptWithdrawals.find(line, id)?.burnTx;
  if (!burnTx || zeltoAccount()?.zeltoline !== line) return;
  const answer = await reportBurn(id, burnTx);
  let status: string | null = null;
  if (answer.ok) status = textOf(answer.value.status).toLowerCase() || 'burned';
  // If the service refuses the report, ask for the withdrawal's status. After a server error, the report is
  // repeated later.
  else if (answer.isRefusal) status = await askForStatus(id);
  if (!status || (!answer.ok && status === 'awaiting_burn')) return;
  await keptWithdrawals
    .change(line, id, { status, acked: isOnChain })
    .catch(error => log.error('[payments] could not store the result of a withdrawal', error));
}

export function reportBurn(id: string, hash: string) {
  return api('POST', `${pathOf(id)}/burn`, { tx_hash: hash });
}

/** Returns the service's status of the withdrawal, or null if the request fails. */
export async function askForStatus(id: string): Promise<string | null> {
  const answer = await api('GET', pathOf(id));
  return (answer.ok && textOf(answer.value.status).toLowerCase()) || null;
}

function pathOf(id: string): string {
  return `/naira/withdrawals/${encodeURIComponent(id)}`;
}
