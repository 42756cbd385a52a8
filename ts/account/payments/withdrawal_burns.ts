/**
 * Finds out which burn belongs to which withdrawal, because the chain does not store that. A burn is the
 * transaction that destroys the withdrawn tokens.
 *
 * The service pays out when a burn is reported. If the computer that signed the burn is lost, another device
 * of ours reports it, but only if it is certain to which withdrawal it belongs.
 */
import { ourWalletAddress } from '../../network/account_service/keys';
import { readServiceTime } from '../../network/account_service/service_time';
import { DURATION } from '../../util/constants';
import { koboOf, koboToUnits, timeOf } from './amounts';
import { receipt, rpcUint, txKnown } from './chain';
import {
  keptWithdrawals,
  type PendingWithdrawal,
  type WithdrawalRequest,
  withdrawalRequests,
} from './kept_payments';
import { type Body, REQUEST_PATIENCE, textOf } from './payments_api';
import { describeAccount, finalStatusOf, type StatementEntry } from './statement_entries';

/**
 * If a burn is not reported to the service after this time, we report it. The computer that has signed it
 * normally does that, so it is probably lost.
 */
const REPORT_PATIENCE = 10 * DURATION.MINUTES;
/** A withdrawal counts as failed if its tokens have not been destroyed on the chain after this time. */
const BURN_PATIENCE = 15 * DURATION.MINUTES;
/** After this time, no burn can still be waiting on the chain. */
const LONGEST_CONFIRMATION = DURATION.DAYS;
/** A device normally sends the burn within this time, and the service lists it this soon after the chain. */
const BURN_DELAY = 2 * DURATION.MINUTES;
/** Our estimate of the service's time may be wrong by this much. */
const CLOCK_DIFFERENCE = 10 * DURATION.SECONDS;

/** A transaction that has destroyed tokens, for a withdrawal that is not known yet. */
interface UnnamedBurn {
  hash: string;
  units: string;
  time: number;
}

interface LostBurn {
  /** The service's id of the withdrawal. */
  id: string;
  hash: string;
}

/** Withdrawals that this computer has made, by id. */
type Ours = Map<string, PendingWithdrawal>;

/**
 * Finds the unreported burn of each withdrawal. Withdrawals of the same amount to the same bank account may
 * swap their burns. `burns` contains all burns since `completeSince`.
 */
export function findLostBurns(
  withdrawals: Body[],
  burns: UnnamedBurn[],
  ours: Ours,
  decimals: number,
  completeSince: number,
): LostBurn[] {
  // Skip withdrawals that were made on this computer, because `resumePayments` reports their burns.
  const unburned = withdrawals.filter(item => isUnburned(item) && !ours.has(textOf(item.id)));
  const sums = new Set(unburned.map(({ amount }) => koboOf(amount)));
  return [...sums].flatMap(sum => {
    const rivals = unburned.filter(({ amount }) => koboOf(amount) === sum);
    if (new Set(rivals.map(accountOf)).size > 1) return [];
    const young = rivals.filter(item => timeOf(item.created_at, 0) > completeSince);
    return matchBurns(young, burns, decimals).filter(({ time }) =>
      isOlderThan(REPORT_PATIENCE, time),
    );
  });
}

/**
 * Returns a text that identifies the bank account, or the withdrawal's id if the service sends only the end
 * of the account number.
 */
function accountOf({ id, bank_name, account_number }: Body): string {
  const number = textOf(account_number);
  return /^\d{10}$/.test(number) ? `${textOf(bank_name)} ${number}` : textOf(id);
}

/**
 * Assigns burns to withdrawals, the oldest first. Returns an empty list if there are more burns than
 * withdrawals, since it is unclear then which of them belong together.
 */
function matchBurns(
  withdrawals: Body[],
  burns: UnnamedBurn[],
  decimals: number,
): Array<LostBurn & { time: number }> {
  const open = withdrawals
    .map(item => ({ item, possible: findPossibleBurns(item, burns, decimals) }))
    .sort((a, b) => timeOf(a.item.created_at, 0) - timeOf(b.item.created_at, 0))
    // Begin with the withdrawals for which the service still waits for a burn.
    .sort((a, b) => Number(isAwaited(b.item)) - Number(isAwaited(a.item)));
  const possible = new Set(open.flatMap(one => one.possible));
  const matches = [...possible]
    .sort((a, b) => a.time - b.time)
    .flatMap(burn => {
      const index = open.findIndex(one => one.possible.includes(burn));
      if (index < 0) return [];
      const [{ item }] = open.splice(index, 1);
      return [{ id: textOf(item.id), hash: burn.hash, time: burn.time }];
    });
  return matches.length === possible.size ? matches : [];
}

function isAwaited({ status }: Body): boolean {
  return textOf(status).toLowerCase() === 'awaiting_burn';
}

/**
 * Returns the burns that may belong to the withdrawal: those that have the same amount and are not older than
 * the withdrawal.
 */
export function findPossibleBurns(
  withdrawal: Body,
  burns: UnnamedBurn[],
  decimals: number,
): UnnamedBurn[] {
  const units = String(koboToUnits(koboOf(withdrawal.amount) ?? 0, decimals));
  const created = timeOf(withdrawal.created_at, Number.POSITIVE_INFINITY);
  // Add a second, because the chain rounds its times down to seconds.
  return burns.filter(burn => burn.units === units && burn.time + DURATION.SECONDS > created);
}

export function isUnburned(withdrawal: Body): boolean {
  return !textOf(withdrawal.burn_tx) && !finalStatusOf(withdrawal);
}

/**
 * Returns the ids of withdrawals that this computer has requested without receiving the service's answer.
 * They have moved no money, because tokens are only destroyed after the answer.
 */
export function findAbandoned(line: string, withdrawals: Body[], ours: Ours): Set<string> {
  const abandoned = new Set<string>();
  const unknown = withdrawals
    .filter(item => isUnburned(item) && !ours.has(textOf(item.id)))
    .sort((a, b) => timeOf(a.created_at, 0) - timeOf(b.created_at, 0));
  for (const request of withdrawalRequests.list(line)) {
    if (withdrawalRequests.running.has(request.id)) continue;
    const wanted = unknown.find(item => isFor(request, item) && !abandoned.has(textOf(item.id)));
    if (wanted) abandoned.add(textOf(wanted.id));
  }
  return abandoned;
}

function isFor({ kobo, bank, accountEnd, created }: WithdrawalRequest, item: Body): boolean {
  const delay = timeOf(item.created_at, 0) - created;
  // A request may reach the service long after its time-out. But another device may have made the withdrawal
  // since, so wait for its burn first.
  const longestDelay = mayHaveBurn(item) ? REQUEST_PATIENCE + CLOCK_DIFFERENCE : BURN_PATIENCE;
  return (
    koboOf(item.amount) === kobo &&
    describeAccount(textOf(item.bank_name), textOf(item.account_number)) ===
      describeAccount(bank, accountEnd) &&
    delay >= -CLOCK_DIFFERENCE &&
    delay <= longestDelay
  );
}

/**
 * Returns the status that the statement shows. An open withdrawal without a burn (the transaction that
 * destroys its tokens) counts as failed after a while, though the service may wait for ever.
 */
export function statusOfWithdrawal(
  withdrawal: Body,
  ours: PendingWithdrawal | undefined,
  hasPossibleBurn: boolean,
  isAbandoned: boolean,
): StatementEntry['status'] {
  const status = finalStatusOf(withdrawal);
  if (status) return status;
  const hash = textOf(withdrawal.burn_tx);
  if (keptWithdrawals.running.has(textOf(withdrawal.id))) return 'pending';
  if (ours?.burnTx) return ours.burnFailed ? 'failed' : 'pending';
  if (hash) return answers.get(hash)?.hasFailed ? 'failed' : 'pending';
  if (ours) return 'failed';
  const isOpen = !isAbandoned && (!isLate(withdrawal) || mayHaveBurn(withdrawal));
  return hasPossibleBurn || isOpen ? 'pending' : 'failed';
}

/** Until this time, the chain may have a burn that the service does not list yet. */
let doubtEnd = Number.POSITIVE_INFINITY;

/** Returns true if another device of ours may have sent the burn, although the service does not list it. */
function mayHaveBurn({ created_at }: Body): boolean {
  const created = timeOf(created_at, 0);
  if (isOlderThan(LONGEST_CONFIRMATION, created)) return false;
  return !isOlderThan(BURN_DELAY, created) || readServiceTime() < doubtEnd;
}

/**
 * If the burn of another device is missing, asks the chain whether any transaction of our wallet is waiting.
 * It may be this burn: after a wrong "Failed" the user would withdraw the money again.
 */
export async function askForWaitingBurns(withdrawals: Body[], ours: Ours): Promise<void> {
  const wallet = ourWalletAddress();
  const isMissing = withdrawals.some(
    item =>
      isUnburned(item) &&
      !ours.has(textOf(item.id)) &&
      !isOlderThan(LONGEST_CONFIRMATION, timeOf(item.created_at, 0)),
  );
  if (!wallet || !isMissing) return;
  const [confirmed, all] = await Promise.all(
    ['latest', 'pending'].map(block => rpcUint('eth_getTransactionCount', [wallet, block])),
  );
  const isNoneWaiting = confirmed !== null && confirmed === all;
  if (!isNoneWaiting) doubtEnd = readServiceTime() + BURN_DELAY;
  else if (doubtEnd === Number.POSITIVE_INFINITY) doubtEnd = readServiceTime();
}

interface Answer {
  hasFailed: boolean;
  /** Until this time, the cached answer is used and the chain is not asked again. */
  until: number;
}

/** Cached answers of the chain about burns that other devices have reported, by hash. */
const answers = new Map<string, Answer>();

/**
 * If a withdrawal is still open after `BURN_PATIENCE` although another device has reported its burn, asks the
 * chain whether this transaction has failed.
 */
export async function askForReportedBurns(withdrawals: Body[], ours: Ours): Promise<void> {
  const hashes = withdrawals
    .filter(item => !finalStatusOf(item) && !ours.get(textOf(item.id))?.burnTx && isLate(item))
    .map(({ burn_tx }) => textOf(burn_tx))
    .filter(hash => hash && !(readServiceTime() < (answers.get(hash)?.until ?? 0)));
  await Promise.all(
    hashes.map(async hash => {
      const ended = await receipt(hash);
      if (ended) {
        answers.set(hash, { hasFailed: !ended.ok, until: Number.POSITIVE_INFINITY });
        return;
      }
      const hasFailed = (await txKnown(hash)) === false;
      answers.set(hash, { hasFailed, until: readServiceTime() + REPORT_PATIENCE });
    }),
  );
}

function isLate({ created_at }: Body): boolean {
  return isOlderThan(BURN_PATIENCE, timeOf(created_at, readServiceTime()));
}

function isOlderThan(age: number, time: number): boolean {
  return readServiceTime() - time >= age;
}
