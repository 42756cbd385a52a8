/**
 * Builds the wallet's statement from three lists of the account service and the payments stored here. A burn
 * is the transaction that destroys the tokens of a withdrawal on the chain.
 */
import { Storage } from '../../data/storage';
import { ourWalletAddress } from '../../network/account_service/keys';
import { zeltoAccount } from '../../network/account_service/stored_sign_in';
import { amountText, timeOf } from './amounts';
import { keptTransfers, keptWithdrawals, type PendingWithdrawal } from './kept_payments';
import { type NairaConfig, storedNairaConfig } from './naira_config';
import { fail, type NairaFailure, type NairaResult, succeed, UNAVAILABLE } from './naira_result';
import { api, type Body, readList, SIGNED_OUT, textOf } from './payments_api';
import { remember } from './remember';
import { listUnkeptPayments } from './running_payments';
import {
  describeDeposit,
  describeLine,
  describeTransaction,
  describeWithdrawal,
  type StatementEntry,
} from './statement_entries';
import { reportBurn } from './withdraw_naira';
import {
  askForReportedBurns,
  askForWaitingBurns,
  findAbandoned,
  findLostBurns,
  findPossibleBurns,
  isUnburned,
  statusOfWithdrawal,
} from './withdrawal_burns';

const HISTORY_LENGTH = 100;

interface Listed {
  items: Body[];
  /** Set if the request failed. The items are then the cached ones. */
  failure?: NairaFailure;
}

/** The lists that the account service has returned last, and the Zeltoline to which they belong. */
interface Lists {
  line: string;
  config: NairaConfig;
  /** When the lists were requested, as returned by `performance.now()`. */
  askedAt: number;
  history: Listed;
  deposits: Listed;
  withdrawals: Listed;
}

let latest: Lists | null = null;

/**
 * `outdated` is set if some entries come from the cache because a request has failed. It contains the
 * failure.
 */
type Statement = NairaResult<StatementEntry[]> & { outdated?: NairaFailure };

export async function nairaStatement(config: NairaConfig): Promise<Statement> {
  const line = zeltoAccount()?.zeltoline;
  if (!line) return SIGNED_OUT;
  const askedAt = performance.now();
  const [history, deposits, withdrawals] = await Promise.all([
    list(line, 'history', `/zeltox/history?limit=${HISTORY_LENGTH}`, 'items', 'data'),
    list(line, 'deposits', '/naira/deposits', 'deposits', 'items', 'data'),
    list(line, 'payouts', '/naira/withdrawals', 'withdrawals', 'items', 'data'),
  ]);
  const lists = { line, config, askedAt, history, deposits, withdrawals };
  await reportLostBurns(lists);
  await giveUpTakenBurns(lists);
  const ours = listOurWithdrawals(line);
  await Promise.all([
    askForReportedBurns(withdrawals.items, ours),
    askForWaitingBurns(withdrawals.items, ours),
  ]);
  latest = lists;
  await forgetListed(readHistory(lists).transactions.map(({ hash }) => hash));
  const entries = describeLists(lists);
  const failure = history.failure ?? deposits.failure ?? withdrawals.failure;
  return entries.length === 0 && failure ? failure : { ...succeed(entries), outdated: failure };
}

/** Combines the service's last answers with the current state of our own payments. Makes no request. */
export function currentStatement(): StatementEntry[] {
  return describeLists(latest ?? readKnownLists());
}

/** Returns the cached lists, for the time between the start and the first answers of the service. */
function readKnownLists(): Lists {
  const line = zeltoAccount()?.zeltoline ?? '';
  const read = (name: string): Listed => ({
    items: readKnown(cacheOf(line, name)),
    failure: fail(UNAVAILABLE),
  });
  return {
    line,
    config: storedNairaConfig() ?? { token: '', symbol: '', decimals: 0 },
    askedAt: 0,
    history: read('history'),
    deposits: read('deposits'),
    withdrawals: read('payouts'),
  };
}

function describeLists(lists: Lists): StatementEntry[] {
  const { line, config, deposits } = lists;
  const ours = listOurWithdrawals(line);
  const withdrawals = [...lists.withdrawals.items, ...listUnknown(ours, lists)];
  const { transactions, burns } = readHistory(lists);
  const abandoned = findAbandoned(line, withdrawals, ours);
  const told = new Set(deposits.items.map(item => hashOf(item.mint_tx)));
  const withdrawalEntries = withdrawals.map(item => {
    const kept = ours.get(textOf(item.id));
    const possible =
      isUnburned(item) && !kept ? findPossibleBurns(item, burns, config.decimals) : [];
    // Show the burn as part of this withdrawal, not as a second row.
    const burn = possible.find(({ hash }) => !told.has(hash));
    for (const hash of [item.burn_tx, kept?.burnTx, burn?.hash]) told.add(hashOf(hash));
    const isAbandoned = abandoned.has(textOf(item.id));
    const status = statusOfWithdrawal(item, kept, possible.length > 0, isAbandoned);
    return describeWithdrawal(item, status);
  });
  const untold = transactions.filter(
    ({ kind, hash }) => !told.has(hash) || (kind !== 'deposit' && kind !== 'withdrawal'),
  );
  const listed = new Set(transactions.map(({ hash }) => hash));
  return sortByTime([
    ...untold.map(({ hash, units, ...entry }) => entry),
    ...deposits.items.filter(({ status }) => status !== 'expired').map(describeDeposit),
    ...withdrawalEntries,
    ...ourTransfers().filter(({ id }) => !listed.has(id.slice(SENT.length))),
    ...listUnkeptPayments(),
  ]);
}

function sortByTime(entries: StatementEntry[]): StatementEntry[] {
  return entries.sort((a, b) => b.time - a.time);
}

function readHistory({ line, config, history, withdrawals }: Lists) {
  const transactions = history.items
    .filter(({ asset }) => hashOf((asset as Body | null)?.address) === config.token)
    .map(item => describeTransaction(item, config.decimals));
  const named = new Set(
    [
      ...withdrawals.items.map(({ burn_tx }) => burn_tx),
      ...[...listOurWithdrawals(line).values()].map(({ burnTx }) => burnTx),
    ].map(hashOf),
  );
  const burns = transactions.filter(({ kind, hash }) => kind === 'withdrawal' && !named.has(hash));
  return { transactions, burns };
}

/**
 * Reports burns that our other devices have made, but not reported. Without a report, the withdrawals are not
 * paid out.
 */
async function reportLostBurns(lists: Lists): Promise<void> {
  const { line, config, history, withdrawals } = lists;
  // Report nothing based on cached lists: they may lack a burn, or not show that one was already reported.
  if (history.failure || withdrawals.failure) return;
  const ours = listOurWithdrawals(line);
  const { burns } = readHistory(lists);
  const times = history.items.map(({ ts }) => timeOf(ts, 0));
  const completeSince = times.length < HISTORY_LENGTH ? 0 : Math.min(...times);
  const lost = findLostBurns(withdrawals.items, burns, ours, config.decimals, completeSince);
  for (const { id, hash } of lost) {
    const answer = await reportBurn(id, hash);
    const withdrawal = withdrawals.items.find(item => textOf(item.id) === id);
    if (answer.ok) Object.assign(withdrawal!, { burn_tx: hash, status: answer.value.status });
  }
}

/**
 * Removes the burn from a withdrawal of ours if the service has used it for another one. This happens if
 * another device reports the burn for a withdrawal of the same amount. Ours then counts as failed.
 */
async function giveUpTakenBurns({ line, withdrawals }: Lists): Promise<void> {
  for (const { id, burnTx } of keptWithdrawals.list(line)) {
    const isTaken = withdrawals.items.some(
      item => burnTx && hashOf(item.burn_tx) === burnTx && textOf(item.id) !== id,
    );
    if (isTaken) await keptWithdrawals.change(line, id, { burnTx: null, burnRaw: null });
  }
}

function listOurWithdrawals(line: string): Map<string, PendingWithdrawal> {
  return new Map(keptWithdrawals.list(line).map(kept => [kept.id, kept]));
}

/**
 * Requests a list of payments from the service. If that fails, returns the cached list, so that no payment
 * disappears.
 */
async function list(
  line: string,
  name: string,
  path: string,
  ...fields: string[]
): Promise<Listed> {
  const item = cacheOf(line, name);
  const answer = await api('GET', path);
  const told = readList(answer, ...fields);
  if (told) {
    const items = [...new Map(told.map(one => [idOf(one), one])).values()];
    await remember(item, JSON.stringify(items));
    return { items };
  }
  return { items: readKnown(item), failure: answer.ok ? fail(UNAVAILABLE) : answer };
}

/**
 * Returns a text that identifies a withdrawal, deposit or transfer, because the service may list the same one
 * twice.
 */
function idOf({ id, reference, hash, log_index }: Body): string {
  return textOf(id) || textOf(reference) || `${textOf(hash)}:${textOf(log_index)}`;
}

const cacheOf = (line: string, name: string) => `naira-last-${name}-${line}`;

function readKnown(item: string): Body[] {
  try {
    const known: unknown = JSON.parse(Storage.get(item, '[]'));
    return Array.isArray(known) ? known : [];
  } catch {
    return [];
  }
}

/**
 * Returns our withdrawals that are missing in the service's list, because they are newer than the list or
 * because the request for it failed.
 */
function listUnknown(
  ours: Map<string, PendingWithdrawal>,
  { withdrawals, askedAt }: Lists,
): Body[] {
  const ids = new Set(withdrawals.items.map(({ id }) => textOf(id)));
  const isNew = (id: string) => (keptWithdrawals.firstKeptAt.get(id) ?? -1) >= askedAt;
  return [...ours.values()]
    .filter(({ id }) => !ids.has(id) && (withdrawals.failure || isNew(id)))
    .map(({ id, kobo, status, created, bank, accountEnd }) => ({
      id,
      status,
      amount: amountText(kobo),
      created_at: created,
      bank_name: bank,
      account_number: accountEnd,
    }));
}

/** Removes stored transfers that the service's history contains now. */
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
const SENT = 'sent:';

function ourTransfers(): StatementEntry[] {
  return keptTransfers
    .list(ourWalletAddress() ?? '')
    .map(({ hash, line, kobo, created, state }) => ({
      id: SENT + hash,
      kind: 'send',
      kobo,
      status: STATUS[state],
      time: created,
      counterparty: describeLine(line),
    }));
}

function hashOf(value: unknown): string {
  return String(value ?? '').toLowerCase();
}
