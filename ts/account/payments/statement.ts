/** What came in and went out, from three lists that know different things, and from what we have kept. */
import { Storage } from '../../data/storage';
import { ourWalletAddress } from '../../network/account_service/keys';
import { zeltoAccount } from '../../network/account_service/stored_sign_in';
import { parseZeltoline, prettyZeltoline } from '../../network/lines/zeltoline';
import { NetworkTime } from '../../network/storage/network_time';
import { amountText } from './amounts';
import { keptTransfers, keptWithdrawals, type PendingWithdrawal } from './kept_payments';
import type { NairaConfig } from './naira_config';
import { fail, type NairaFailure, type NairaResult, succeed, UNAVAILABLE } from './naira_result';
import { api, type Body, readList, textOf } from './payments_api';
import { remember } from './remember';
import {
  describeDeposit,
  describeTransaction,
  describeWithdrawal,
  type StatementEntry,
} from './statement_entries';

interface Listed {
  items: Body[];
  /** nothing stands in for what the service does not tell */
  failure?: NairaFailure;
  isFresh: boolean;
}

export async function nairaStatement(config: NairaConfig): Promise<NairaResult<StatementEntry[]>> {
  const line = zeltoAccount()?.zeltoline;
  if (!line) return fail('Sign in to continue');
  const askedAt = NetworkTime.now();
  const [history, deposits, withdrawals] = await Promise.all([
    list(line, 'history', '/zeltox/history?limit=100', 'items', 'data'),
    list(line, 'deposits', '/naira/deposits', 'deposits', 'items', 'data'),
    list(line, 'payouts', '/naira/withdrawals', 'withdrawals', 'items', 'data'),
  ]);
  const ours = new Map(keptWithdrawals.list(line).map(kept => [kept.id, kept]));
  const since = withdrawals.isFresh ? askedAt : 0;
  withdrawals.items.push(...listUnknown(ours, withdrawals.items, since));

  const told = new Set([
    ...deposits.items.map(item => hashOf(item.mint_tx)),
    ...withdrawals.items.flatMap(({ id, burn_tx }) => [
      hashOf(burn_tx),
      hashOf(ours.get(textOf(id))?.burnTx),
    ]),
  ]);
  const transactions = history.items
    .filter(({ asset }) => hashOf((asset as Body | null)?.address) === config.token)
    .map(item => describeTransaction(item, config.decimals))
    .filter(({ kind, hash }) => !told.has(hash) || (kind !== 'deposit' && kind !== 'withdrawal'));
  await forgetListed(transactions.map(({ hash }) => hash));

  const entries = addOurTransfers([
    ...transactions.map(({ hash, ...entry }) => entry),
    ...deposits.items.filter(({ status }) => status !== 'expired').map(describeDeposit),
    ...(await Promise.all(
      withdrawals.items.map(item => describeWithdrawal(item, ours.get(textOf(item.id)))),
    )),
  ]);
  const failure = history.failure ?? deposits.failure ?? withdrawals.failure;
  return entries.length === 0 && failure ? failure : succeed(entries);
}

/** When the service does not tell, what it has told last stands in: no payment disappears. */
async function list(
  line: string,
  name: string,
  path: string,
  ...fields: string[]
): Promise<Listed> {
  const item = `naira-last-${name}-${line}`;
  const answer = await api('GET', path);
  const items = readList(answer, ...fields);
  if (items) {
    await remember(item, JSON.stringify(items));
    return { items, isFresh: true };
  }
  const known = Storage.get<string>(item);
  if (known) return { items: JSON.parse(known), isFresh: false };
  return { items: [], isFresh: false, failure: answer.ok ? fail(UNAVAILABLE) : answer };
}

/** Withdrawals that began after the service has last listed them. */
function listUnknown(ours: Map<string, PendingWithdrawal>, listed: Body[], since: number): Body[] {
  const ids = new Set(listed.map(({ id }) => textOf(id)));
  return [...ours.values()]
    .filter(({ id, created }) => created >= since && !ids.has(id))
    .map(({ id, kobo, status, created }) => ({
      id,
      status,
      amount: amountText(kobo),
      created_at: created,
    }));
}

/** From then on the history speaks for them. */
async function forgetListed(hashes: string[]): Promise<void> {
  const wallet = ourWalletAddress();
  if (!wallet) return;
  const listed = new Set(hashes);
  for (const { hash } of keptTransfers.list(wallet)) {
    if (listed.has(hash) && !keptTransfers.running.has(hash)) {
      await keptTransfers.remove(wallet, hash);
    }
  }
}

const STATUS = { open: 'pending', done: 'ok', failed: 'failed' } as const;

/** With the payments of this computer as they are now, as far as the history does not list them. */
export function addOurTransfers(entries: StatementEntry[]): StatementEntry[] {
  const others = entries.filter(({ id }) => !id.startsWith('sent:'));
  const listed = new Set(others.map(({ id }) => id.split(':')[1]));
  const ours = keptTransfers
    .list(ourWalletAddress() ?? '')
    .filter(({ hash }) => !listed.has(hash))
    .map(
      ({ hash, line, kobo, created, state }): StatementEntry => ({
        id: `sent:${hash}`,
        kind: 'send',
        kobo,
        status: STATUS[state],
        time: created,
        counterparty: `Zeltoline ${prettyZeltoline(parseZeltoline(line) ?? line)}`,
      }),
    );
  return [...others, ...ours].sort((a, b) => b.time - a.time);
}

function hashOf(value: unknown): string {
  return String(value ?? '').toLowerCase();
}
