/**
 * Finishes what was interrupted: by the end of the application, a lost answer, or a chain that has
 * forgotten a transaction. Nothing is signed anew here, so nothing can be paid twice.
 */
import { ourWalletAddress } from '../../network/account_service/keys';
import { zeltoAccount } from '../../network/account_service/stored_sign_in';
import { allowOnlyOneAtATime } from '../../util/promise';
import { rebroadcast, receipt, rpcUint, txKnown } from './chain';
import {
  type KeptTransfer,
  keptTransfers,
  keptWithdrawals,
  type PendingWithdrawal,
} from './kept_payments';
import { hasWaitedSince, waitForTurn } from './send_and_wait';
import { readNonce } from './transaction';
import { askForStatus, submitBurn } from './withdraw_naira';

export function resumePayments(): Promise<void> {
  return allowOnlyOneAtATime('resumePayments', async () => {
    const wallet = ourWalletAddress();
    if (!wallet) return;
    await Promise.all([resumeTransfers(wallet), resumePendingWithdrawals(wallet)]);
  });
}

/** For when nobody looks at the wallet. While nothing is open, no server is asked. */
export async function resumeOpenPayments(): Promise<void> {
  const transfers = keptTransfers.list(ourWalletAddress() ?? '');
  const withdrawals = keptWithdrawals.list(zeltoAccount()?.zeltoline ?? '');
  const hasOpen =
    transfers.some(({ state }) => state === 'open') ||
    withdrawals.some(withdrawal => isUntold(withdrawal) && !withdrawal.burnFailed);
  if (hasOpen) await resumePayments();
}

async function resumeTransfers(wallet: string): Promise<void> {
  // the oldest first: the chain takes none before those that were signed earlier
  for (const { hash, raw, created, state } of keptTransfers.list(wallet).reverse()) {
    if (state === 'done' || keptTransfers.running.has(hash)) continue;
    const outcome = await findOutcome(wallet, hash, raw, created);
    if (outcome !== state) await keptTransfers.change(wallet, hash, { state: outcome });
    if (outcome !== 'open') continue;
    await waitForTurn(async () => {
      if (keptTransfers.find(wallet, hash)?.state === 'open') await rebroadcast(raw);
    });
  }
}

async function resumePendingWithdrawals(wallet: string): Promise<void> {
  const line = zeltoAccount()?.zeltoline;
  if (!line) return;
  for (const { id } of keptWithdrawals.list(line).filter(isUntold)) {
    if (keptWithdrawals.running.has(id)) continue;
    // one that was being made a moment ago may have ended without a burn, which must not go out now
    const withdrawal = keptWithdrawals.find(line, id);
    if (!withdrawal || !isUntold(withdrawal)) continue;
    const { burnTx, burnRaw, burnFailed, created } = withdrawal;
    let outcome: BurnState = await findOutcome(wallet, burnTx, burnRaw, created);
    if (outcome === 'open') outcome = await helpOpenBurn(id, burnTx, burnRaw, created);
    const hasFailed = outcome === 'failed';
    if (hasFailed !== burnFailed) await keptWithdrawals.change(line, id, { burnFailed: hasFailed });
    // at once: the next look may be far away, and nobody is paid before the service knows of the burn
    if (outcome === 'done' || outcome === 'sent') await submitBurn(line, id, outcome === 'done');
  }
}

/** Its burn is signed, and the service has not heard that it is on the chain. */
function isUntold(withdrawal: PendingWithdrawal): withdrawal is SignedWithdrawal {
  return Boolean(withdrawal.burnTx && withdrawal.burnRaw && !withdrawal.acked);
}

type SignedWithdrawal = PendingWithdrawal & { burnTx: string; burnRaw: string };

/** "sent" when a node has it. */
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

async function findOutcome(
  wallet: string,
  hash: string,
  raw: string,
  created: number,
): Promise<KeptTransfer['state']> {
  const ended = await receipt(hash);
  if (ended) return ended.ok ? 'done' : 'failed';
  // at first nodes may not agree yet, and whoever reads "Failed" pays again
  if (!hasWaitedSince(created)) return 'open';
  // once another transaction has its place, it can never arrive
  const count = await rpcUint('eth_getTransactionCount', [wallet, 'latest']);
  const isLate = count !== null && count > readNonce(raw);
  return isLate && (await txKnown(hash)) === false ? 'failed' : 'open';
}
