/**
 * Makes random payments from two devices per person. Meanwhile answers get lost, the chain fails in many
 * ways, and the application is killed, signed out or erased. The environment variable PAYMENTS sets the
 * number of payments.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { LOWEST_GAS_PRICE } from '../../../devnet/account_service/chain';
import type { Fault } from '../../../devnet/faults';
import { type Network, startNetwork } from '../../../devnet/network';
import { type RemoteProcess, startRemoteProcess } from '../../node/testing/remote_actions';
import { sleepFor } from '../../util/promise';
import type { StatementEntry } from './statement_entries';
import { makeFastClock } from './testing/fast_clock';
import type { PayerActions } from './testing/payer';

/**
 * Example: the default 16 gives each device 16 / 2 / 2 = 4 payments, so a single round of four
 * devices makes all 16. With 200, the limit of 20 applies, a round makes 80, and three rounds make
 * 240.
 */
const PAYMENTS = Number(process.env.PAYMENTS ?? 16);
const PEOPLE_AT_ONCE = 2;
/** At most 20, since all payments must fit into the service's history of the latest transactions. */
const PAYMENTS_PER_DEVICE = Math.min(20, PAYMENTS / PEOPLE_AT_ONCE / 2);
const SPEED = 400;
const START = Date.now();
/**
 * Far more than a person can spend in a round: at most 40 payments of about 30,000 kobo each. No
 * payment fails for lack of money, even if it takes several attempts.
 */
const FUNDS = 400_000_000;

interface Device {
  /** The Zeltoline of the device's owner. */
  line: string;
  words: string;
  folder: string;
  process: RemoteProcess<PayerActions>;
  /**
   * Set when a sign-in has been lost or might have been. Only `readStatement` clears it, after
   * `signIn` has returned null.
   */
  hasToSignIn?: boolean;
}

/** Each payment of a person has a different amount, so that the ledger shows if one was paid twice. */
interface Payment {
  kind: 'send' | 'withdrawal';
  kobo: number;
}

let network: Network;
/**
 * Receives the transfers of all payers. It is started before any fault is added and is never
 * disturbed.
 */
let friend: Device;
let names = 0;
/**
 * The transfers and paid-out withdrawals that `checkLedger` has found. No check depends on it; it
 * is only printed.
 */
let arrived = 0;
const counts = {
  payments: 0,
  attempts: 0,
  kills: 0,
  erased: 0,
  signOuts: 0,
  expired: 0,
  givenUp: 0,
};
/**
 * How often each result of `tryOnce` occurred: "done", "pending", "killed" or an error text.
 */
const ends: Record<string, number> = {};

beforeAll(async () => {
  network = await startNetwork({ clock: makeFastClock(START, SPEED), nodeCount: 1 });
  friend = await startDevice();
}, 60_000);
afterAll(async () => {
  await end(friend);
  await network.stop();
});

const random = (count: number) => Math.floor(Math.random() * count);

function letThingsFail(): void {
  const SEND = 'eth_sendRawTransaction';
  const late = { mineAfterMs: 200_000 };
  // Keeps the rest of the answer but sets the result to null, as if the node did not know the
  // transaction.
  const deny = (body: object) => ({ ...body, result: null });
  const faults: Array<[oneIn: number, Fault]> = [
    [40, { refuse: true }],
    [40, { loseAnswer: true }],
    [8, { on: SEND, loseAnswer: true }],
    [8, { on: SEND, forget: true }],
    [8, { on: SEND, ...late }],
    [8, { on: SEND, revert: true }],
    [8, { on: 'eth_getTransactionReceipt', change: deny }],
    [8, { on: 'eth_getTransactionByHash', change: deny }],
    [5, { on: 'POST /naira/withdrawals/burn', loseAnswer: true }],
    [5, { on: 'POST /naira/withdrawals/burn', status: 500 }],
    [10, { on: 'POST /naira/withdrawals', loseAnswer: true }],
    [10, { on: 'GET /naira/withdrawals', status: 503 }],
    [10, { on: 'GET /zeltox/history', status: 503 }],
  ];
  for (const [oneIn, fault] of faults) {
    // `random(oneIn)` is 0 once in `oneIn` times on average, so a fault with 8 hits about every
    // eighth matching request.
    network.faults.add({ at: 'accounts.devnet.test', when: () => random(oneIn) === 0, ...fault });
  }
}

/**
 * Starts the payer as a separate process, so that it can be killed like a real application. With
 * the folder of an earlier process, the new one continues from what that one stored.
 */
function run(folder: string): Promise<RemoteProcess<PayerActions>> {
  const args = [JSON.stringify(network.deployment), folder, String(START), String(SPEED)];
  return startRemoteProcess(new URL('./testing/payer.ts', import.meta.url), args);
}

async function startDevice(): Promise<Device> {
  const folder = mkdtempSync(path.join(tmpdir(), 'zelto-payer-'));
  const process = await run(folder);
  const line = await process.do('signUp', `payer${++names}`);
  return { folder, process, line, words: (await process.do('tellWords'))! };
}

/** Restores the account on a new computer. */
async function restore(known: Device): Promise<Device> {
  // The new folder holds nothing that the known device stored, so this device starts with only the
  // recovery words.
  const folder = mkdtempSync(path.join(tmpdir(), 'zelto-payer-'));
  const process = await run(folder);
  await process.do('restore', known.words);
  return { ...known, folder, process, hasToSignIn: true };
}

async function end({ process, folder }: Device): Promise<void> {
  // The process has to end first, or it could still write to the folder while that is being
  // deleted.
  await process.kill();
  rmSync(folder, { recursive: true, force: true });
}

/**
 * Disturbs a running payment at random, for example by killing the application. Returns true if the computer
 * was erased.
 */
async function disturb(device: Device, mayErase: boolean): Promise<boolean> {
  // The random delay of up to 149 ms makes the disturbance hit the payment at a different stage
  // each time.
  await sleepFor(random(150));
  const { accounts, chain, payments } = network.accountService;
  chain.gasPrice = LOWEST_GAS_PRICE * BigInt(1 + random(4));
  // Of the twelve values, 0 to 4 each cause one disturbance, 5 and 6 erase the computer if that is
  // allowed, and 7 to 11 do nothing beyond the new gas price.
  const disturbance = random(12);
  if (disturbance === 0) {
    counts.kills += 1;
    await device.process.kill();
    // `tryOnce` still holds the old process, so its call ends as "killed". Later calls read
    // `device.process` and reach the new one.
    device.process = await run(device.folder);
  } else if (disturbance === 1) {
    counts.signOuts += 1;
    device.hasToSignIn = true;
    await device.process.do('signOut');
  } else if (disturbance === 2) {
    counts.expired += 1;
    device.hasToSignIn = true;
    // This goes by Zeltoline, not by device. The owner's other device is not marked here and
    // learns of a lost sign-in from an error text.
    accounts.expireTokens(device.line);
  } else if (disturbance === 3) {
    // Resumes earlier payments while this one is being made.
    await device.process.do('refresh').catch(() => {});
  } else if (disturbance === 4) {
    for (const { id, status } of payments.listWithdrawals(device.line)) {
      if (status !== 'awaiting_burn') continue;
      counts.givenUp += 1;
      payments.giveUpWithdrawal(id);
    }
  } else if (disturbance < 7 && mayErase) {
    counts.erased += 1;
    await end(device);
    // Changes the object in place, because `payAll` and the test's list of people keep references
    // to it.
    Object.assign(device, await restore(device));
    return true;
  }
  return false;
}

async function tryOnce({ process }: Device, { kind, kobo }: Payment): Promise<string> {
  try {
    const sent =
      kind === 'send'
        ? await process.do('send', friend.line, kobo)
        : await process.do('withdraw', kobo);
    return sent.ok ? 'done' : sent.pending ? 'pending' : sent.error;
  } catch {
    return 'killed';
  }
}

/** Makes a payment. Like a real user, tries again if the statement does not show it. */
async function pay(device: Device, payment: Payment): Promise<void> {
  counts.payments += 1;
  for (let attempt = 0; attempt < 4; attempt++) {
    counts.attempts += 1;
    // The service knows a withdrawal too, so a restored device can finish it from the service's
    // list. The computer is therefore erased only during a withdrawal, and only if the device has
    // no other open payment.
    const mayErase = payment.kind === 'withdrawal' && (await device.process.do('countOpen')) === 0;
    const [result, wasErased] = await Promise.all([
      tryOnce(device, payment),
      disturb(device, mayErase),
    ]);
    ends[result] = (ends[result] ?? 0) + 1;
    // After an erasure the payment is not tried again, whatever its result was. The checks at the
    // end still cover it.
    if (result === 'done' || wasErased) return;
    noteIfSignInIsNeeded(device, result);
    if (await isShown(device, payment)) return;
  }
}

async function isShown(device: Device, { kind, kobo }: Payment): Promise<boolean> {
  const entries = await readStatement(device);
  // Kind and amount are enough to find the payment, because no two payments of a person have the
  // same amount.
  const rows = entries.filter(entry => entry.kind === kind && entry.kobo === kobo);
  // A pending row counts as shown, since a further attempt could pay a second time. A failed row
  // does not, so `pay` tries again.
  return rows.some(({ status }) => status === 'ok' || status === 'pending');
}

async function readStatement(device: Device): Promise<StatementEntry[]> {
  // Repeats until a statement arrives, because the faults can make any sign-in or refresh fail.
  // There is no limit here; only the time limits of the callers end it.
  for (;;) {
    if (device.hasToSignIn) {
      device.hasToSignIn = (await device.process.do('signIn', device.line)) !== null;
    }
    const statement = (await device.process.do('refresh').catch(() => null))?.statement;
    if (statement?.ok) return statement.value;
    if (statement) noteIfSignInIsNeeded(device, statement.error);
  }
}

/** If the error text asks for a new sign-in, makes the device sign in before it next reads the statement. */
function noteIfSignInIsNeeded(device: Device, text: string): void {
  if (/sign in/i.test(text)) device.hasToSignIn = true;
}

async function payAll(device: Device, firstSum: number): Promise<void> {
  for (let kobo = firstSum; kobo < firstSum + PAYMENTS_PER_DEVICE; kobo++) {
    await pay(device, { kind: random(2) ? 'send' : 'withdrawal', kobo });
  }
}

/** Returns two devices of one person, who has deposited `FUNDS`. */
async function startWithMoney(): Promise<Device[]> {
  const first = await startDevice();
  const funds = await first.process.do('deposit', FUNDS);
  if (!funds.ok) throw new Error(funds.error);
  // Pays the deposit directly at the service, in place of a bank transfer by the user.
  network.accountService.payments.payDeposit(funds.value.reference);
  // The second device is restored from the first one's words, so both use the same account and
  // wallet and can get in each other's way.
  return [first, await restore(first)];
}

/** Returns by how much the payment in a row of the statement has changed the balance. */
function effectOf({ kind, kobo, status }: StatementEntry): number {
  if (status === 'failed') return 0;
  return kind === 'deposit' || kind === 'receive' ? kobo : -kobo;
}

async function waitUntilSettled(device: Device): Promise<void> {
  // Signs in again whatever happened before. If this brings another token, the application
  // requests the list of withdrawals anew instead of relying on its result for up to an hour.
  device.hasToSignIn = true;
  const isOpen = ({ status }: StatementEntry) => status === 'pending';
  await expect
    .poll(async () => (await readStatement(device)).filter(isOpen), { timeout: 60_000 })
    .toEqual([]);
}

async function checkStatement({ line, process }: Device): Promise<void> {
  const { balance, statement } = await process.do('refresh');
  const kobo = network.accountService.payments.koboOf(line);
  expect(balance).toEqual({ kobo, live: true });
  const entries = statement.ok ? statement.value : [];
  // A missing, doubled or wrongly failed row would change the sum. For example, a deposit of
  // 400,000,000 and a transfer of 20,000 must leave 399,980,000. A statement that could not be
  // read counts as 0 and fails too.
  expect(entries.reduce((sum, entry) => sum + effectOf(entry), 0)).toBe(kobo);
}

/** Checks that nothing was paid twice, and that all destroyed tokens were paid out or refunded. */
function checkLedger({ line }: Device): void {
  const { accounts, chain, payments } = network.accountService;
  const wallet = accounts.walletOf(line);
  const out = chain.listTransfers({ wallet }).filter(({ sender }) => sender === wallet);
  const sent = out.filter(({ receiver }) => receiver).map(({ units }) => units);
  const withdrawals = payments.listWithdrawals(line);
  // Refunded withdrawals are left out, because the user may rightly withdraw the same amount again
  // after a refund.
  const paidOut = withdrawals.filter(({ status }) => status === 'paid').map(one => one.kobo);
  // A set drops duplicates, so its size is smaller than the list's length if an amount was paid
  // twice.
  expect([sent.length, paidOut.length]).toEqual([new Set(sent).size, new Set(paidOut).size]);
  const burns = out.filter(({ receiver }) => !receiver).map(({ hash }) => hash);
  const settled = withdrawals.filter(({ status }) => ['paid', 'refunded'].includes(status));
  // Works in both directions: each burn needs a paid or refunded withdrawal, and each of these
  // needs its burn. Both lists are sorted because their orders may differ.
  expect(burns.sort()).toEqual(settled.map(({ burn }) => burn).sort());
  arrived += sent.length + paidOut.length;
}

test(
  'makes no payment twice, completes every withdrawal whose tokens were destroyed, and lists the same payments as the ledger',
  async () => {
    while (counts.payments < PAYMENTS) {
      const people = await Promise.all(Array.from({ length: PEOPLE_AT_ONCE }, startWithMoney));
      // Comes after the deposits, so that creating and funding the accounts is not disturbed.
      letThingsFail();
      // One start for each device of a person. With at most 20 payments per device, the two ranges
      // of amounts never meet.
      const firstSums = [20_000, 30_000];
      await Promise.all(
        people.flatMap(devices => devices.map((device, index) => payAll(device, firstSums[index]))),
      );
      // From here on nothing fails on purpose, so whatever is still open must be able to finish.
      // `checkStatement` relies on this, as it refreshes only once.
      network.faults.clear();
      network.accountService.chain.gasPrice = LOWEST_GAS_PRICE;
      for (const devices of people) {
        await Promise.all(devices.map(waitUntilSettled));
        for (const device of devices) await checkStatement(device);
        // One device is enough, since both have the same Zeltoline and wallet.
        checkLedger(devices[0]);
      }
      await Promise.all(people.flat().map(end));
    }
    const payouts = network.accountService.payments.listPayouts();
    // Covers the payouts of all rounds: no withdrawal may have two.
    expect(new Set(payouts.map(({ withdrawal }) => withdrawal)).size).toBe(payouts.length);
    if (process.env.PAYMENTS) console.log({ ...counts, arrived, ends });
  },
  120_000 + 4000 * PAYMENTS,
);
