/**
 * The service pays a withdrawal out when it hears of its burn. Only the computer that signed the burn knows
 * to which withdrawal it belongs: on the chain, a burn names none. If that computer is gone, another device
 * reports the burn, but only if there is no doubt.
 */
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { koboOf, koboToUnits, timeOf } from './amounts';
import { receipt, txKnown } from './chain';
import { keptWithdrawals, type PendingWithdrawal } from './kept_payments';
import { type Body, textOf } from './payments_api';
import { finalStatusOf, type StatementEntry } from './statement_entries';

/** By then the computer that made a burn has reported it, unless it is gone. */
const REPORT_PATIENCE = 10 * DURATION.MINUTES;
/** Much longer than a withdrawal takes to burn its naira, on whichever computer. */
const BURN_PATIENCE = 15 * DURATION.MINUTES;

/** On the chain, and named by no withdrawal. */
export interface UnnamedBurn {
  hash: string;
  units: string;
  time: number;
}

export interface LostBurn {
  /** the service's, of the withdrawal */
  id: string;
  hash: string;
}

/** Withdrawals that this computer has made, by id. */
type Ours = Map<string, PendingWithdrawal>;

/** `burns` has all of them that are younger than `completeSince`. */
export function findLostBurns(
  withdrawals: Body[],
  burns: UnnamedBurn[],
  ours: Ours,
  decimals: number,
  completeSince: number,
): LostBurn[] {
  const unburned = withdrawals.filter(isUnburned);
  return unburned.flatMap(withdrawal => {
    const id = textOf(withdrawal.id);
    const rivals = unburned.filter(({ amount }) => koboOf(amount) === koboOf(withdrawal.amount));
    const [burn, ...others] = findPossibleBurns(withdrawal, burns, decimals);
    const isSure =
      rivals.length === 1 &&
      others.length === 0 &&
      !ours.has(id) &&
      timeOf(withdrawal.created_at, 0) > completeSince;
    const isLost = burn && isOlderThan(REPORT_PATIENCE, burn.time);
    return isSure && isLost ? [{ id, hash: burn.hash }] : [];
  });
}

/** Those of its sum that came after it. */
export function findPossibleBurns(
  withdrawal: Body,
  burns: UnnamedBurn[],
  decimals: number,
): UnnamedBurn[] {
  const units = String(koboToUnits(koboOf(withdrawal.amount) ?? 0, decimals));
  const created = timeOf(withdrawal.created_at, Number.POSITIVE_INFINITY);
  // the chain counts whole seconds
  return burns.filter(burn => burn.units === units && burn.time + DURATION.SECONDS > created);
}

export function isUnburned(withdrawal: Body): boolean {
  return !textOf(withdrawal.burn_tx) && !finalStatusOf(withdrawal);
}

/** The service may wait for ever for a burn that is never made. */
export function statusOfWithdrawal(
  withdrawal: Body,
  ours: PendingWithdrawal | undefined,
  hasPossibleBurn: boolean,
): StatementEntry['status'] {
  const status = finalStatusOf(withdrawal);
  if (status) return status;
  const hash = textOf(withdrawal.burn_tx);
  if (keptWithdrawals.running.has(textOf(withdrawal.id))) return 'pending';
  if (ours?.burnTx) return ours.burnFailed ? 'failed' : 'pending';
  if (hash) return answers.get(hash)?.hasFailed ? 'failed' : 'pending';
  if (ours) return 'failed';
  return hasPossibleBurn || !isLate(withdrawal) ? 'pending' : 'failed';
}

interface Answer {
  hasFailed: boolean;
  /** until then the chain is not asked again */
  until: number;
}

/** About burns that other devices have made and reported, by hash. */
const answers = new Map<string, Answer>();

/** Such a burn may have failed, or another payment has taken its place. */
export async function askForReportedBurns(withdrawals: Body[], ours: Ours): Promise<void> {
  const hashes = withdrawals
    .filter(item => !finalStatusOf(item) && !ours.get(textOf(item.id))?.burnTx && isLate(item))
    .map(({ burn_tx }) => textOf(burn_tx))
    .filter(hash => hash && !(NetworkTime.now() < (answers.get(hash)?.until ?? 0)));
  await Promise.all(
    hashes.map(async hash => {
      const ended = await receipt(hash);
      if (ended) {
        answers.set(hash, { hasFailed: !ended.ok, until: Number.POSITIVE_INFINITY });
        return;
      }
      const hasFailed = (await txKnown(hash)) === false;
      answers.set(hash, { hasFailed, until: NetworkTime.now() + REPORT_PATIENCE });
    }),
  );
}

function isLate({ created_at }: Body): boolean {
  return isOlderThan(BURN_PATIENCE, timeOf(created_at, NetworkTime.now()));
}

function isOlderThan(age: number, time: number): boolean {
  return NetworkTime.now() - time >= age;
}
