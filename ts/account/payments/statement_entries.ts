/** Converts the payments that the account service lists to rows of the statement. */

import { parseZeltoline, prettyZeltoline } from '../../network/lines/zeltoline';
import { NetworkTime } from '../../network/storage/network_time';
import { koboOf, timeOf, unitsToKobo } from './amounts';
import { type Body, textOf } from './payments_api';

/**
 * The prefixes of `id` (`tx:`, `dep:`, `wd:`, and `sent:` in statement.ts) keep rows from
 * different lists apart. The statement is sorted by `time`, newest first.
 */
export interface StatementEntry {
  id: string;
  kind: 'deposit' | 'withdrawal' | 'receive' | 'send' | 'self';
  /** The amount. It is never negative, even if the money was spent. */
  kobo: number;
  status: 'ok' | 'pending' | 'failed' | 'refunded';
  time: number;
  /** The sender or receiver of the money, as a text for the user. */
  counterparty: string;
}

/**
 * Adds `hash` and `units` to the row for matching burns and deposits; `describeLists` strips them
 * before display. The log index is part of the `id` because one transaction can contain several
 * transfers.
 */
export function describeTransaction(
  item: Body,
  decimals: number,
): StatementEntry & { hash: string; units: string } {
  const hash = textOf(item.hash).toLowerCase();
  const kind = kindOf(item);
  // `BigInt` throws on a text such as "1.5", so a value that isn't all digits counts as 0 kobo.
  const value = textOf(item.value);
  return {
    hash,
    units: value,
    id: `tx:${hash}:${textOf(item.log_index)}`,
    kind,
    kobo: /^\d+$/.test(value) ? unitsToKobo(BigInt(value), decimals) : 0,
    status: 'ok',
    time: timeOf(item.ts, 0),
    counterparty: counterpartyOf(kind, item),
  };
}

/**
 * A mint only matters for incoming money and a burn only for outgoing money. Any unknown direction
 * ends up as "send".
 */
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
  return line ? describeLine(line) : 'External wallet';
}

/**
 * A text that can't be parsed as a Zeltoline is formatted as it stands.
 */
export function describeLine(line: string): string {
  return `Zeltoline ${prettyZeltoline(parseZeltoline(line) ?? line)}`;
}

/**
 * Prefers the credited amount and otherwise subtracts the fee: 500,000 kobo with a fee of 5,000
 * gives 495,000. Any status except "minted" and "failed" is shown as pending; `describeLists`
 * drops expired deposits beforehand.
 */
export function describeDeposit(item: Body): StatementEntry {
  const amount = koboOf(item.amount) ?? 0;
  const { status } = item;
  return {
    id: `dep:${textOf(item.reference)}`,
    kind: 'deposit',
    kobo: koboOf(item.credited) ?? amount - (koboOf(item.fee) ?? 0),
    status: status === 'minted' ? 'ok' : status === 'failed' ? 'failed' : 'pending',
    time: timeOf(item.created_at, NetworkTime.now()),
    counterparty: 'Deposit',
  };
}

/**
 * The keys are lower case because `finalStatusOf` converts the status before the lookup. A status
 * missing here means that the withdrawal is still open.
 */
const FINAL_STATUS: Record<string, StatementEntry['status']> = {
  paid: 'ok',
  failed: 'failed',
  refunded: 'refunded',
};

/** Returns how a withdrawal has ended, according to the service. Returns undefined while it is open. */
export function finalStatusOf({ status }: Body): StatementEntry['status'] | undefined {
  return FINAL_STATUS[textOf(status).toLowerCase()];
}

/**
 * The caller passes `status`, since it also depends on the stored withdrawal and on possible
 * burns, which `item` doesn't contain.
 */
export function describeWithdrawal(item: Body, status: StatementEntry['status']): StatementEntry {
  return {
    id: `wd:${textOf(item.id)}`,
    kind: 'withdrawal',
    kobo: koboOf(item.amount) ?? 0,
    status,
    time: timeOf(item.created_at, NetworkTime.now()),
    counterparty: describeAccount(textOf(item.bank_name), textOf(item.account_number)),
  };
}

/**
 * Shows at most the last four digits: "Harmattan Bank" and "0123456789" give "Harmattan Bank
 * ••6789". Without digits, only the bank's name remains.
 */
export function describeAccount(bank: string, accountNumber: string): string {
  const digits = accountNumber.replace(/\D/g, '');
  return (bank || 'Bank') + (digits && ` ••${digits.slice(-4)}`);
}
