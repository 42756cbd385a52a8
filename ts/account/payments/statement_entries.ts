/** One row of the statement out of what each list says. */
import { parseZeltoline, prettyZeltoline } from '../../network/lines/zeltoline';
import { NetworkTime } from '../../network/storage/network_time';
import { DURATION } from '../../util/constants';
import { koboOf, timeOf, unitsToKobo } from './amounts';
import { receipt, txKnown } from './chain';
import { keptWithdrawals, type PendingWithdrawal } from './kept_payments';
import { type Body, textOf } from './payments_api';

/** Much longer than a withdrawal takes to burn its naira, on whichever computer. */
const BURN_PATIENCE = 15 * DURATION.MINUTES;

export interface StatementEntry {
  id: string;
  kind: 'deposit' | 'withdrawal' | 'receive' | 'send' | 'self';
  /** without a sign */
  kobo: number;
  status: 'ok' | 'pending' | 'failed' | 'refunded';
  time: number;
  /** as people read it */
  counterparty: string;
}

export function describeTransaction(
  item: Body,
  decimals: number,
): StatementEntry & { hash: string } {
  const hash = textOf(item.hash).toLowerCase();
  const kind = kindOf(item);
  const value = textOf(item.value);
  return {
    hash,
    id: `tx:${hash}:${textOf(item.log_index)}`,
    kind,
    kobo: /^\d+$/.test(value) ? unitsToKobo(BigInt(value), decimals) : 0,
    status: 'ok',
    time: (Number(item.ts) || 0) * 1000,
    counterparty: counterpartyOf(kind, item),
  };
}

function kindOf({ direction, mint, burn }: Body): StatementEntry['kind'] {
  if (direction === 'self') return 'self';
  if (direction === 'in') return mint ? 'deposit' : 'receive';
  return burn && direction === 'out' ? 'withdrawal' : 'send';
}

function counterpartyOf(kind: StatementEntry['kind'], item: Body): string {
  if (kind === 'deposit') return 'Deposit';
  if (kind === 'withdrawal') return 'Withdrawal';
  if (kind === 'self') return 'Your own wallet';
  const line = parseZeltoline(textOf(item.counterparty_zeltoline));
  return line ? `Zeltoline ${prettyZeltoline(line)}` : 'External wallet';
}

export function describeDeposit(item: Body): StatementEntry {
  const amount = koboOf(item.amount) ?? 0;
  const { status } = item;
  return {
    id: `dep:${textOf(item.reference)}`,
    kind: 'deposit',
    kobo: koboOf(item.credited) ?? amount - (koboOf(item.fee) ?? 0),
    status: status === 'minted' ? 'ok' : status === 'failed' ? 'failed' : 'pending',
    time: timeOf(item.created_at, Date.now()),
    counterparty: 'Deposit',
  };
}

const WITHDRAWAL_STATUS: Record<string, StatementEntry['status']> = {
  paid: 'ok',
  failed: 'failed',
  refunded: 'refunded',
};

/** `ours` is what this computer knows of it, if it was made here. */
export async function describeWithdrawal(
  item: Body,
  ours?: PendingWithdrawal,
): Promise<StatementEntry> {
  const time = timeOf(item.created_at, Date.now());
  const digits = textOf(item.account_number).replace(/\D/g, '');
  const status = WITHDRAWAL_STATUS[textOf(item.status).toLowerCase()];
  return {
    id: `wd:${textOf(item.id)}`,
    kind: 'withdrawal',
    kobo: koboOf(item.amount) ?? 0,
    status: status ?? ((await hasComeToNothing(item, time, ours)) ? 'failed' : 'pending'),
    time,
    counterparty: (textOf(item.bank_name) || 'Bank') + (digits && ` ••${digits.slice(-4)}`),
  };
}

/** The service may wait for ever for a burn that is never made. */
async function hasComeToNothing(
  { id, burn_tx }: Body,
  time: number,
  ours?: PendingWithdrawal,
): Promise<boolean> {
  if (keptWithdrawals.running.has(textOf(id))) return false;
  if (ours?.burnTx) return ours.burnFailed;
  const isLate = NetworkTime.now() - time > BURN_PATIENCE;
  if (!burn_tx) return Boolean(ours) || isLate;
  if (!isLate) return false;
  // of another device: it may have failed, or a payment of this one has taken its place
  const hash = textOf(burn_tx);
  const ended = await receipt(hash);
  return ended ? !ended.ok : (await txKnown(hash)) === false;
}
