/**
 * Finishes payments that were interrupted, for example by a crash. Only sends transactions that are signed
 * already, so nothing is paid twice. A burn is the transaction that destroys the tokens of a withdrawal.
 */
import { ourWalletAddress } from '../../network/account_service/keys';
import { readServiceTime } from '../../network/account_service/service_time';
import { zeltoAccount } from '../../network/account_service/stored_sign_in';
import { NetworkTime } from '../../network/storage/network_time';
import { tell } from '../../shared/events';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { allowOnlyOneAtATime, sleepFor } from '../../util/promise';
import { timeOf } from './amounts';
import { rebroadcast, receipt, rpcUint, txKnown } from './chain';
import { ensureGas } from './ensure_gas';
import { type KeptTransfer, keptTransfers, keptWithdrawals } from './kept_payments';
import { nairaConfig } from './naira_config';
import { hasUnreportedBurn, listOpenPayments, type OpenPayment } from './open_payments';
import { api, type Body, readList } from './payments_api';
import { hasWaitedSince, LOOKS_BEFORE_FAILED, waitForTurn } from './send_and_wait';
import { nairaStatement } from './statement';
import { readNonce } from './transaction';
import { askForStatus, submitBurn } from './withdraw_naira';
import { isUnburned } from './withdrawal_burns';

const PAUSE = 2 * DURATION.SECONDS;

export function resumePayments(): Promise<void> {
  return allowOnlyOneAtATime('resumePayments', async () => {
    const wallet = ourWalletAddress();
    if (!wallet) return;
    await Promise.all([
      resumeTransfers(wallet),
      resumePendingWithdrawals(wallet),
      // If the wallet has too few coins for the fees of all open payments, get more. Otherwise some payments
      // would stay open.
      listOpenPayments().length > 0 && ensureGas(wallet, () => {}),
    ]);
  });
}

/**
 * Tries once to finish all open payments, even withdrawals that another device of ours has begun. Can be
 * called often: if no payment is open, it sends a request only about once an hour.
 */
export async function resumeOpenPayments(): Promise<void> {
  if (listOpenPayments().length > 0) await resumePayments();
  await finishWithdrawalsOfOthers();
}

/** Tries to finish open payments for up to `patienceMs`. Returns those that are still open. */
export async function waitForOpenPayments(patienceMs: number): Promise<OpenPayment[]> {
  const end = performance.now() + patienceMs;
  for (;;) {
    const open = listOpenPayments();
    if (open.length === 0 || performance.now() >= end) return open;
    resumePayments().catch(error => log.error('[payments] could not resume open payments', error));
    await sleepFor(PAUSE);
  }
}

/**
 * When the service's list of withdrawals last showed nothing to finish. The list is not requested again for
 * an hour, unless a payment is open or the user has signed in again and got another `token`.
 */
let settled = { token: '', time: 0 };

/**
 * Finishes withdrawals that another device of ours has started and not finished: it has destroyed the tokens,
 * but the service does not know that yet.
 */
async function finishWithdrawalsOfOthers(): Promise<void> {
  const token = zeltoAccount()?.token;
  const isSettled = token === settled.token && NetworkTime.now() - settled.time < DURATION.HOURS;
  if (!token || (isSettled && listOpenPayments().length === 0)) return;
  const listed = readList(await api('GET', '/naira/withdrawals'), 'withdrawals', 'items', 'data');
  const unburned = listed?.filter(isUnburned);
  const config = unburned?.length ? await nairaConfig() : null;
  // Another device of ours may have destroyed tokens for a withdrawal without telling the service.
  // `nairaStatement` tells it.
  if (config) await nairaStatement(config);
  const mayBurnStill = ({ created_at }: Body) =>
    readServiceTime() - timeOf(created_at, 0) < DURATION.HOURS;
  if (unburned && !unburned.some(mayBurnStill)) settled = { token, time: NetworkTime.now() };
}

async function resumeTransfers(wallet: string): Promise<void> {
  // The oldest first, because the chain carries out transactions in the order of their signing.
  for (const { hash, raw, created, state } of keptTransfers.list(wallet).reverse()) {
    if (state === 'done' || keptTransfers.running.has(hash)) continue;
    const hasFailed = state === 'failed';
    if (isOldFailure(hasFailed, created)) continue;
    const outcome = await findOutcome(wallet, hash, raw, created, hasFailed);
    if (outcome !== state) {
      await keptTransfers.change(wallet, hash, { state: outcome });
      tell('paymentEnded');
    }
    if (outcome !== 'open') continue;
    await waitForTurn(async () => {
      if (keptTransfers.find(wallet, hash)?.state === 'open') await rebroadcast(raw);
    });
  }
}

async function resumePendingWithdrawals(wallet: string): Promise<void> {
  const line = zeltoAccount()?.zeltoline;
  if (!line) return;
  for (const { id } of keptWithdrawals.list(line).filter(hasUnreportedBurn)) {
    if (keptWithdrawals.running.has(id)) continue;
    // Read the withdrawal again. If it has failed since the list was read, its burn must not be sent.
    const withdrawal = keptWithdrawals.find(line, id);
    if (!withdrawal || !hasUnreportedBurn(withdrawal)) continue;
    const { burnTx, burnRaw, burnFailed, created } = withdrawal;
    if (isOldFailure(burnFailed, created)) continue;
    let outcome: BurnState = await findOutcome(wallet, burnTx, burnRaw, created, burnFailed);
    if (outcome === 'open') outcome = await helpOpenBurn(id, burnTx, burnRaw, created);
    const hasFailed = outcome === 'failed';
    if (hasFailed !== burnFailed) await keptWithdrawals.change(line, id, { burnFailed: hasFailed });
    // Report the burn now, because the service pays out only after the report.
    if (outcome === 'done' || outcome === 'sent') await submitBurn(line, id, outcome === 'done');
    const hasEnded = keptWithdrawals.find(line, id)?.acked || hasFailed !== burnFailed;
    if (hasEnded) tell('paymentEnded');
  }
}

/** "sent" means that a node has accepted the transaction, but has not carried it out yet. */
type BurnState = KeptTransfer['state'] | 'sent';

async function helpOpenBurn(
  id: string,
  hash: string,
  raw: string,
  created: number,
): Promise<BurnState> {
  const isKnown = await txKnown(hash);
  if (isKnown !== false) return isKnown ? 'sent' : 'open';
  const status = await askForStatus(id);
  if (status === 'awaiting_burn') {
    return (await waitForTurn(() => rebroadcast(raw))) ? 'sent' : 'open';
  }
  return status && hasWaitedSince(created) ? 'failed' : 'open';
}

/**
 * Asks the chain whether a transaction was carried out, has failed, or is still open. If it is already stored
 * as failed (`hasFailed`), asks only once.
 */
async function findOutcome(
  wallet: string,
  hash: string,
  raw: string,
  created: number,
  hasFailed: boolean,
): Promise<KeptTransfer['state']> {
  for (let look = 1; ; look++) {
    const ended = await receipt(hash);
    if (ended) return ended.ok ? 'done' : 'failed';
    if (!hasWaitedSince(created)) return 'open';
    // Once another transaction with the same nonce was carried out, this one never can be.
    const count = await rpcUint('eth_getTransactionCount', [wallet, 'latest']);
    const isLate = count !== null && count > readNonce(raw);
    if (!isLate || (await txKnown(hash)) !== false) return 'open';
    if (hasFailed || look === LOOKS_BEFORE_FAILED) return 'failed';
    await sleepFor(PAUSE);
  }
}

function isOldFailure(hasFailed: boolean, created: number): boolean {
  return hasFailed && NetworkTime.now() - created > DURATION.DAYS;
}
