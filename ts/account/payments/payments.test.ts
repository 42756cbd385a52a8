/**
 * Tests payments on the local network while the account service and the chain fail in many ways. A burn is
 * the transaction that destroys the tokens of a withdrawal. The account service pays out when the burn is
 * reported to it.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { TOKEN } from '../../../devnet/account_service/chain';
import { Storage, saveRecoveryPhrase } from '../../data/storage';
import { ourWalletAddress } from '../../network/account_service/keys';
import { claimLine, finishSignUp } from '../../network/account_service/sign_up';
import {
  rememberZeltoAccount,
  signOutOfZeltoAccount,
  zeltoAccount,
} from '../../network/account_service/stored_sign_in';
import { NetworkTime } from '../../network/storage/network_time';
import { connectNetwork } from '../../network/testing/connect_network';
import { share } from '../../util/testing/share';
import { formatNaira, koboOf, parseKobo, timeOf } from './amounts';
import { banks, quote, resolveAccount } from './banks';
import { burnData } from './chain';
import { ensureGas } from './ensure_gas';
import { keptTransfers, keptWithdrawals } from './kept_payments';
import { nairaBalance, nairaConfig } from './naira_config';
import { BUSY, fail, neutral, OFFLINE, PENDING, UNAVAILABLE } from './naira_result';
import { listOpenPayments } from './open_payments';
import { resumeOpenPayments, resumePayments } from './resume_payments';
import { sendAndWait } from './send_and_wait';
import { sendNaira } from './send_naira';
import { startDeposit } from './start_deposit';
import { currentStatement, nairaStatement } from './statement';
import { signTransaction } from './transaction';
import { withdrawNaira } from './withdraw_naira';

const SEND = 'eth_sendRawTransaction';
const RECEIPT = 'eth_getTransactionReceipt';
const LOOK_UP = 'eth_getTransactionByHash';
const BANK = { code: '044', name: 'Harmattan Bank' };
const config = { token: TOKEN, symbol: 'NGN', decimals: 6 };
const nothing = () => {};

const client = share(() => connectNetwork({ clock: () => now, nodeCount: 1 }), 'stop');
let line: string;
let friend: string;
/** The clock of the wallet and of the network. A pause only moves it forward and takes no real time. */
let now = 1_800_000_000_000;
vi.mock('../../util/promise', async importOriginal => ({
  ...(await importOriginal<object>()),
  sleepFor: async (ms: number) => {
    now += ms;
  },
}));

beforeAll(async () => {
  vi.spyOn(Date, 'now').mockImplementation(() => now);
  friend = (await signUp('bisi')).number;
  const account = await signUp('amaka');
  line = account.number;
  await saveRecoveryPhrase(account.privateKey);
  await rememberZeltoAccount(line, account.token);
});
afterEach(() => client.network.faults.clear());

async function signUp(name: string) {
  const claimed = await claimLine(name);
  if ('error' in claimed) throw new Error(claimed.error);
  const signedUp = await finishSignUp(claimed.line, 'correct horse');
  if ('error' in signedUp) throw new Error(signedUp.error);
  return { ...claimed.line, ...signedUp };
}

const withdraw = (kobo: number) =>
  withdrawNaira(config, kobo, BANK, '0123456789', 'Amaka', nothing);

/** Returns the kind and status of each entry with this amount in the statement, such as "send pending". */
async function readRows(kobo: number): Promise<string[]> {
  const statement = await nairaStatement(config);
  if (!statement.ok) throw new Error(statement.error);
  return statement.value
    .filter(entry => entry.kobo === kobo)
    .map(({ kind, status }) => `${kind} ${status}`);
}

test('parses and formats amounts, times and error texts', () => {
  expect(['1,234.5', '1,000,000', '0.00'].map(parseKobo)).toEqual([123_450, 100_000_000, 0]);
  for (const typed of ['1500,50', '1,50', '1234,567', '1,234,5', ',100', '1.234', '.5', '-1', '']) {
    expect(parseKobo(typed), typed).toBeNull();
  }
  expect(['10.129', '-0.50', '-5.25', 3, null, 'x'].map(koboOf)).toEqual([
    ...[1012, -50, -525, 300],
    ...[null, null],
  ]);
  expect([0, 100_000_000, 123_456, -5].map(formatNaira)).toEqual([
    ...['₦0.00', '₦1,000,000.00', '₦1,234.56', '−₦0.05'],
  ]);
  expect(
    [1e12, 1.7e9, '1700000000', '2023-11-14T22:13:20Z', 'x', null, 1e16].map(v => timeOf(v, 7)),
  ).toEqual([1e12, 1.7e12, 1.7e12, 1.7e12, 7, 7, 7]);
  expect(['execution reverted', 'nonce too low', 'Minimum is NGN 100'].map(neutral)).toEqual([
    ...["The transfer didn't go through", BUSY, 'Minimum is ₦ 100'],
  ]);
});

test('rejects invalid data about the token from the account service, and caches the last valid data', async () => {
  const { faults } = client.network;
  const good = { token_address: TOKEN.toUpperCase().replace('0X', '0x'), chain_id: '28282' };
  for (const [body, decimals] of [
    [{ ...good, decimals: '6' }, 6],
    [{ ...good, decimals: null }, 2],
    [good, 2],
    [{ ...good, decimals: 2.5 }, null],
    [{ ...good, decimals: 37 }, null],
    [{ ...good, decimals: '' }, null],
    [{ ...good, chain_id: 1 }, null],
    [{ token_address: '0x12' }, null],
  ]) {
    faults.add({ on: 'GET /naira/config', status: 200, body, times: 1 });
    const expected = decimals === null ? null : { token: TOKEN, symbol: 'NGN', decimals };
    expect(await nairaConfig(), JSON.stringify(body)).toEqual(expected);
  }
  expect(await nairaConfig()).toEqual(config);
  faults.add({ on: 'GET /naira/config', refuse: true });
  expect(await nairaConfig()).toEqual(config);
});

test('shows a deposit once, first as pending, then as paid', async () => {
  expect(await startDeposit(9_999)).toEqual(fail('The minimum is ₦100'));
  const evil = { reference: 'a', checkout_url: 'httpfile:///etc' };
  client.network.faults.add({ on: 'POST /naira/deposits', status: 200, body: evil, times: 1 });
  expect(await startDeposit(10_000)).toEqual(fail(UNAVAILABLE));

  const started = await startDeposit(10_000_000);
  if (!started.ok) throw new Error(started.error);
  expect(await readRows(9_900_000)).toEqual(['deposit pending']);
  await fetch(`${started.value.url}?pay=now`);
  expect(await readRows(9_900_000)).toEqual(['deposit ok']);
  expect(await nairaBalance(config)).toEqual({ kobo: 9_900_000, live: true });
  client.network.faults.add({ on: 'POST /evm', refuse: true });
  expect(await nairaBalance(config)).toEqual({ kobo: 9_900_000, live: false });
});

test('shows an unconfirmed transfer as pending, and refuses to make the same payment again until it is confirmed', async () => {
  const { faults, accountService } = client.network;
  const pay = (kobo: number) => sendNaira(config, friend, kobo, nothing);
  expect(await sendNaira(config, line, 500, nothing)).toEqual(fail("That's your own Zeltoline"));
  const confirmed = `0x${'ee'.repeat(20)}`;
  expect(await sendNaira(config, friend, 500, nothing, confirmed)).toEqual(
    fail('This Zeltoline has a new owner. No money left your wallet.'),
  );
  faults.add({ on: SEND, forget: true, times: 1 });
  const both = await Promise.all([pay(501), pay(501)]);
  const isRepeated = true;
  expect([...both, await pay(501)]).toMatchObject([PENDING, { isRepeated }, { isRepeated }]);
  faults.add({ on: 'GET /zeltox/history', status: 503, times: 1 });
  expect(await readRows(501)).toEqual(['send pending']);
  await resumePayments();
  expect(await readRows(501)).toEqual(['send ok']);
  expect(accountService.payments.koboOf(friend)).toBe(501);
  expect(await pay(501)).toMatchObject({ ok: true });

  faults.add({ on: SEND, revert: true, times: 1 });
  expect(await pay(502)).toMatchObject({ ok: false, error: /No money left your wallet/ });
  expect(await readRows(502)).toEqual(['send failed']);
  // The chain drops the first transaction, so the next one gets the same number (nonce) and takes its place.
  faults.add({ on: SEND, forget: true, times: 1 });
  expect([await pay(503), await pay(504)]).toMatchObject([PENDING, { ok: true }]);
  await resumePayments();
  expect([await readRows(503), await readRows(504)]).toEqual([['send failed'], ['send ok']]);
  expect(accountService.payments.koboOf(friend)).toBe(501 + 501 + 504);

  // A transaction that no node knows counts as pending at first, and as failed after some minutes.
  const transaction = { nonce: 0n, gasPrice: 1n, gasLimit: 1n, to: TOKEN, data: '0x' };
  const signed = signTransaction(transaction, new Uint8Array(32).fill(1));
  const kept = { ...signed, line: friend, kobo: 505, created: now, state: 'open' } as const;
  await keptTransfers.save(ourWalletAddress()!, kept);
  await resumePayments();
  expect(await readRows(505)).toEqual(['send pending']);
  now += 180_000;
  await resumePayments();
  expect(await readRows(505)).toEqual(['send failed']);

  // The transfer has arrived, but the first node that is asked does not know that yet.
  faults.add({ on: RECEIPT, refuse: true });
  expect(await pay(506)).toEqual(PENDING);
  faults.clear();
  now += 180_000;
  const firstLook = now;
  for (const on of [RECEIPT, LOOK_UP]) {
    faults.add({ on, status: 200, body: { result: null }, when: () => now === firstLook });
  }
  await resumePayments();
  faults.add({ on: 'GET /zeltox/history', status: 503, times: 1 });
  expect(await readRows(506)).toEqual(['send ok']);
});

test('lists each withdrawal once, even if the service repeats it or the cached list is damaged', async () => {
  const { faults } = client.network;
  const change = ({ withdrawals: [one] }: { withdrawals: object[] }) => [one, one];
  await withdraw(20_000);
  faults.add({ on: 'GET /naira/withdrawals', change, times: 1 });
  expect(await readRows(20_000)).toEqual(['withdrawal ok']);
  await Storage.put(`naira-last-payouts-${line}`, '[{');
  faults.add({ on: 'GET /naira/withdrawals', status: 503, times: 1 });
  expect(await readRows(20_000)).toEqual(['withdrawal ok']);
});

test('never destroys more tokens for a withdrawal than the user has confirmed', async () => {
  const { faults, accountService } = client.network;
  const before = accountService.payments.koboOf(line);
  for (const burn_units of ['200010001', 0, '1.5']) {
    faults.add({
      on: 'POST /naira/withdrawals',
      change: body => ({ ...body, burn_units }),
      times: 1,
    });
    expect(await withdraw(20_001)).toEqual(fail(UNAVAILABLE));
  }
  expect(accountService.payments.koboOf(line)).toBe(before);
  // Another device requests a withdrawal, and reports a burn that does not exist on the chain.
  const ask = (what: string, id: number, fields: Record<string, string>) =>
    accountService.payments.requests[what]({ line, id: String(id), fields, origin: '' });
  const { id } = ask('POST /naira/withdrawals', 0, { amount: '200.01' }).body as { id: number };
  ask('POST /naira/withdrawals/burn', id, { tx_hash: `0x${'1'.repeat(64)}` });
  const refused = Array(3).fill('withdrawal failed');
  expect(await readRows(20_001)).toEqual(['withdrawal pending', ...refused]);
  now += 3_600_000;
  expect(await readRows(20_001)).toEqual(['withdrawal failed', ...refused]);
});

test('reports to the service that the withdrawn tokens were destroyed, even if the user has signed out or the service has cancelled the withdrawal', async () => {
  const { faults, accountService } = client.network;
  const { payments } = accountService;
  const before = payments.koboOf(line);
  const statusOf = (kobo: number) =>
    payments.listWithdrawals(line).find(withdrawal => withdrawal.kobo === kobo)?.status;

  const signedIn = zeltoAccount()!;
  faults.add({ on: SEND, when: () => Boolean(void signOutOfZeltoAccount()), refuse: true });
  expect(await withdraw(20_002)).toMatchObject({ ok: true });
  faults.clear();
  const counterparty = 'Harmattan Bank ••6789';
  expect(listOpenPayments()).toEqual([{ kind: 'withdrawal', kobo: 20_002, counterparty }]);
  await rememberZeltoAccount(line, signedIn.token);
  expect(await readRows(20_002)).toEqual(['withdrawal pending']);
  await resumePayments();
  expect([statusOf(20_002), await readRows(20_002)]).toEqual(['paid', ['withdrawal ok']]);

  // The first report of the burn fails, and the service cancels the withdrawal before the second one.
  faults.add({ on: 'POST /naira/withdrawals/burn', status: 500, times: 1 });
  expect(await withdraw(20_003)).toMatchObject({ ok: true });
  payments.giveUpWithdrawal(payments.listWithdrawals(line)[0].id);
  await resumePayments();
  expect([statusOf(20_003), payments.koboOf(line)]).toEqual(['refunded', before - 20_002]);

  // The chain drops the transaction, and reporting it to the service fails. One call of `resumeOpenPayments`
  // repeats both.
  faults.add({ on: SEND, forget: true, times: 1 });
  faults.add({ on: 'POST /naira/withdrawals/burn', refuse: true, times: 1 });
  expect(await withdraw(20_004)).toMatchObject({ ok: true });
  await resumeOpenPayments();
  expect(statusOf(20_004)).toBe('paid');
  await resumeOpenPayments();
  const { length } = client.network.requests;
  await resumeOpenPayments();
  expect(client.network.requests).toHaveLength(length);

  // Fetch the service's list of withdrawals, then set the clock back. The statement still shows a withdrawal
  // that is made after that.
  now += 600_000;
  await nairaStatement(config);
  now -= 600_000;
  expect(await withdraw(20_010)).toMatchObject({ ok: true });
  expect(currentStatement().filter(({ kobo }) => kobo === 20_010)).toHaveLength(1);

  // The chain loses a burn, the transaction that destroys the tokens. Then the service cancels the
  // withdrawal. After that, the burn must not be sent again.
  faults.add({ on: SEND, forget: true, times: 1 });
  // The user closes the wallet during the withdrawal, opens it again and makes the same withdrawal.
  expect(await Promise.all([withdraw(20_005), withdraw(20_005)])).toMatchObject([
    { ok: true, value: expect.any(String) },
    { isRepeated: true, error: /^An earlier payment of ₦200.05 to Harmattan Bank ••6789 is/ },
  ]);
  payments.giveUpWithdrawal(payments.listWithdrawals(line)[0].id);
  await resumePayments();
  expect([await readRows(20_005), payments.koboOf(line)]).toEqual([
    ['withdrawal failed'],
    before - 20_002 - 20_004 - 20_010,
  ]);
});

test("shows a withdrawal as failed if the service's answer was lost, even if an equal one was paid out", async () => {
  const { faults, accountService } = client.network;
  const { payments } = accountService;
  const before = payments.koboOf(line);
  faults.add({ on: 'POST /naira/withdrawals', loseAnswer: true, times: 1 });
  expect(await withdraw(20_008)).toEqual({ ...fail(OFFLINE, true), isTemporary: true });
  expect(await readRows(20_008)).toEqual(['withdrawal failed']);
  expect(await withdraw(20_008)).toMatchObject({ ok: true });
  expect(await readRows(20_008)).toEqual(['withdrawal ok', 'withdrawal failed']);

  // The computer's clock is wrong, and no node has told the time of the network.
  const wrongTime = vi.spyOn(NetworkTime, 'now').mockImplementation(() => now + 60_000);
  faults.add({ on: 'POST /naira/withdrawals', loseAnswer: true, times: 1 });
  await withdraw(20_012);
  expect(await readRows(20_012)).toEqual(['withdrawal failed']);
  wrongTime.mockRestore();

  // Two withdrawals have the same amount:
  // 1. The service's answer to the first gets lost, so we burn no tokens for it.
  // 2. We burn tokens for the second.
  // 3. Another device reports this burn for the first, which the service then pays out.
  // The wallet has to show one paid and one failed withdrawal, even if the service has cancelled the second.
  const on = 'POST /naira/withdrawals';
  for (const [kobo, isCancelled] of [
    [20_009, false],
    [20_011, true],
  ] as const) {
    faults.add({ on, loseAnswer: true, times: 1 });
    await withdraw(kobo);
    const [{ id }] = payments.listWithdrawals(line);
    faults.add({ on: `${on}/burn`, refuse: true, times: 1 });
    expect(await withdraw(kobo)).toMatchObject({ ok: true });
    const [{ id: ourId, burnTx }] = keptWithdrawals.list(line);
    const fields = { tx_hash: burnTx! };
    payments.requests[`${on}/burn`]({ line, id: String(id), fields, origin: '' });
    if (isCancelled) payments.giveUpWithdrawal(Number(ourId));
    await resumeOpenPayments();
    expect(await readRows(kobo)).toEqual(['withdrawal failed', 'withdrawal ok']);
  }
  const spent = 20_008 + 20_009 + 20_011;
  expect([listOpenPayments(), payments.koboOf(line)]).toEqual([[], before - spent]);

  // The service refuses a withdrawal. Then another device makes one of the same amount, which must not be
  // shown as failed.
  faults.add({ on, status: 422, times: 1 });
  await withdraw(20_099);
  const receive = (amount: string) => {
    const fields = { amount, bank_code: BANK.code, account_number: '0123456789' };
    payments.requests[on]({ line, id: '', fields, origin: '' });
  };
  receive('200.99');
  expect(await readRows(20_099)).toEqual(['withdrawal pending']);

  // A request reaches the service a minute after its time-out. Another device may have made this withdrawal, too,
  // so the wallet waits for its burn.
  faults.add({ on, refuse: true, times: 1 });
  await withdraw(20_098);
  now += 60_000;
  receive('200.98');
  expect(await readRows(20_098)).toEqual(['withdrawal pending']);
  now += 150_000;
  expect(await readRows(20_098)).toEqual(['withdrawal failed']);
});

test('shows a refused payment as pending if its record could not be removed, because it may still be sent', async () => {
  const { faults } = client.network;
  faults.add({ on: SEND, status: 200, body: { error: { message: 'fee too low' } }, times: 1 });
  vi.spyOn(keptTransfers, 'remove').mockRejectedValueOnce(new Error('the disk is full'));
  expect(await sendNaira(config, friend, 701, nothing)).toEqual(PENDING);
  await resumePayments();
  faults.add({ on: SEND, status: 200, body: { error: { message: 'fee too low' } }, times: 1 });
  expect(await sendNaira(config, friend, 702, nothing)).toMatchObject({
    ok: false,
    error: expect.stringContaining('fee'),
  });
});

test('recognises the burn of a withdrawal that was made in the same second', async () => {
  const { payments } = client.network.accountService;
  now += 3_600_000 + 500 - (now % 1000);
  const fields = { amount: '301.06', bank_code: BANK.code, account_number: '' };
  payments.requests['POST /naira/withdrawals']({ line, id: '', fields, origin: '' });
  await sendAndWait(TOKEN, burnData(30_106n * 10_000n), nothing);
  now += 10 * 60_000 + 5000;
  await resumeOpenPayments();
  expect(
    payments
      .listWithdrawals(line)
      .filter(one => one.kobo === 30_106)
      .map(one => one.status),
  ).toEqual(['paid']);
});

test('finishes a withdrawal that was made on a lost computer, if it is certain which bank account gets the money', async () => {
  const { payments } = client.network.accountService;
  const MINUTE = 60_000;
  const begin = (kobo: number, account = '') => {
    now += MINUTE;
    const fields = {
      amount: (kobo / 100).toFixed(2),
      bank_code: BANK.code,
      account_number: account,
    };
    payments.requests['POST /naira/withdrawals']({ line, id: '', fields, origin: '' });
  };
  const burn = async (kobo: number) => {
    now += MINUTE;
    const { error } = await sendAndWait(TOKEN, burnData(BigInt(kobo) * 10_000n), nothing);
    expect(error).toBe(null);
  };
  const statusesOf = (kobo: number) =>
    payments
      .listWithdrawals(line)
      .filter(withdrawal => withdrawal.kobo === kobo)
      .map(({ status }) => status);

  // Wait for an hour: if no payment is open, the service is asked only once an hour.
  now += 60 * MINUTE;
  // A burn that is older than the withdrawal does not belong to it.
  await burn(30_001);
  begin(30_001);
  // One burn for two withdrawals to different accounts: it is not certain which one it belongs to.
  begin(30_002, '0123456789');
  begin(30_002, '0123456780');
  await burn(30_002);
  // Two transactions fit this withdrawal, so it is not certain which one belongs to it.
  begin(30_003);
  await burn(30_003);
  await burn(30_003);
  // These withdrawals go to the same bank account, so it does not matter which burn belongs to which of them.
  begin(30_005, '0123456789');
  await burn(30_005);
  begin(30_005, '0123456789');
  begin(30_005, '0123456789');
  await burn(30_005);
  begin(30_004);
  await burn(30_004);
  now += 8 * MINUTE;
  await resumeOpenPayments();
  expect(statusesOf(30_004)).toEqual(['awaiting_burn']);
  expect(await readRows(30_004)).toEqual(['withdrawal pending']);
  now += 2 * MINUTE;
  await resumeOpenPayments();
  expect(statusesOf(30_004)).toEqual(['paid']);

  now += 60 * MINUTE;
  await resumeOpenPayments();
  expect([30_001, 30_002, 30_003].flatMap(statusesOf)).toEqual(Array(4).fill('awaiting_burn'));
  expect(await Promise.all([30_001, 30_002, 30_003, 30_004].map(readRows))).toEqual([
    ['withdrawal failed', 'withdrawal ok'],
    ['withdrawal pending', 'withdrawal pending'],
    ['withdrawal ok', 'withdrawal pending'],
    ['withdrawal ok'],
  ]);
  expect(statusesOf(30_005).sort()).toEqual(['awaiting_burn', 'paid', 'paid']);
  expect((await readRows(30_005)).sort()).toEqual([
    ...['withdrawal failed', 'withdrawal ok', 'withdrawal ok'],
  ]);

  // The chain takes longer for a burn than the wallet waits for one.
  const { faults } = client.network;
  begin(30_006);
  faults.add({ on: SEND, mineAfterMs: 60 * MINUTE, times: 1 });
  await sendAndWait(TOKEN, burnData(30_006n * 10_000n), nothing);
  now += 20 * MINUTE;
  expect(await readRows(30_006)).toEqual(['withdrawal pending']);
  faults.add({ on: 'eth_getTransactionCount', refuse: true });
  now += 20 * MINUTE;
  expect(await readRows(30_006)).toEqual(['withdrawal pending']);
  faults.clear();
  for (const status of ['pending', 'ok']) {
    now += 20 * MINUTE;
    expect(await readRows(30_006)).toEqual([`withdrawal ${status}`]);
  }
});

test('resumePayments does not destroy tokens for a withdrawal that fails in the meantime', async () => {
  const { faults, accountService } = client.network;
  const before = accountService.payments.koboOf(line);
  // Make this withdrawal the newest, so that `resumePayments` begins with it.
  now += 3_600_000;
  faults.add({ on: 'POST /naira/withdrawals/burn', refuse: true, times: 1 });
  expect(await withdraw(20_006)).toMatchObject({ ok: true });
  now -= 3_600_000;

  let resuming: Promise<void> | undefined;
  const when = () => {
    resuming = resumePayments();
    return true;
  };
  const answer = faults.hold({ on: 'POST /naira/withdrawals/burn', times: 1 });
  faults.add({ on: SEND, status: 200, body: { error: { message: 'Full' } }, times: 1, when });
  expect(await withdraw(20_007)).toEqual(fail('Full'));
  answer();
  await resuming;
  expect(await readRows(20_007)).toEqual(['withdrawal failed']);
  expect(accountService.payments.koboOf(line)).toBe(before - 20_006);
});

test('gets coins for the fees of all open payments if the wallet has too few, and completes the payments', async () => {
  const { faults, accountService } = client.network;
  const wallet = ourWalletAddress()!;
  const feesOfTwo = 1_600_000_000_000n;
  const { chain } = accountService;
  chain.give('gas', wallet, feesOfTwo - chain.balanceOf('gas', wallet));
  faults.add({ on: SEND, mineAfterMs: 3_600_000 });
  const sums = [601, 602, 603];
  for (const kobo of sums) expect(await sendNaira(config, friend, kobo, nothing)).toEqual(PENDING);
  now += 3_600_000;
  await resumePayments();
  expect(await Promise.all(sums.map(readRows))).toEqual(sums.map(() => ['send ok']));
});

test('sends the whole balance, but not more', async () => {
  const { payments } = client.network.accountService;
  const all = payments.koboOf(line);
  expect(await sendNaira(config, friend, all + 1, nothing)).toEqual(
    fail('Your balance is too low'),
  );
  expect(await sendNaira(config, friend, all, nothing)).toMatchObject({ ok: true });
  expect(payments.koboOf(line)).toBe(0);
});

test('returns banks, account holders and fees, or the right error text', async () => {
  const { faults } = client.network;
  const listed = await banks();
  expect(listed.ok && listed.value.map(({ name }) => name)).toEqual([
    ...['Atlantic Trust', 'Baobab Microfinance', 'Harmattan Bank'],
  ]);
  faults.add({ on: 'GET /naira/banks', refuse: true });
  expect(await banks()).toEqual(listed);
  expect(await resolveAccount('044', '1')).toEqual(fail('Enter the 10-digit account number'));
  expect(await resolveAccount('044', '0123456789')).toMatchObject({ ok: true });
  expect(await resolveAccount('044', '9123456789')).toMatchObject({ ok: false });
  expect(await quote(5_000)).toEqual(fail('The fee is ₦50.00. Enter a larger amount.'));
  const value = { kobo: 12_345, feeKobo: 5_000, payoutKobo: 7_345 };
  expect(await quote(12_345)).toEqual({ ok: true, value });
  for (const [fault, error] of [
    [{ refuse: true }, OFFLINE],
    [{ status: 401 }, 'Your session has expired. Sign in again.'],
    [{ status: 404, body: { error: 'Gone' } }, UNAVAILABLE],
    [{ status: 422, body: { error: 'At least NGN100' } }, 'At least ₦100'],
  ] as const) {
    faults.add({ on: 'GET /naira/withdrawals/quote', ...fault, times: 1 });
    expect(await quote(12_345)).toMatchObject({ ok: false, error });
  }
  // A public Wi-Fi answers with its login page. The error is marked as temporary, so that the form repeats
  // its request.
  faults.add({ on: 'GET /naira/withdrawals/quote', status: 200, body: '<html>', times: 1 });
  expect(await quote(12_345)).toMatchObject({ error: UNAVAILABLE, isTemporary: true });
  faults.add({ on: 'POST /zeltox/gas', status: 401, times: 1 });
  const emptyWallet = `0x${'11'.repeat(20)}`;
  expect(await ensureGas(emptyWallet, nothing)).toMatchObject({ needsSignIn: true });
});
