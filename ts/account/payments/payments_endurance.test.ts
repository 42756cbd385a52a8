/**
 * People pay while answers get lost, the chain forgets, delays and fails their transactions, and their
 * application is killed or signed out at any time. PAYMENTS sets how many payments they make together.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Fault } from '../../../devnet/faults';
import { type Network, startNetwork } from '../../../devnet/network';
import { type RemoteProcess, startRemoteProcess } from '../../node/testing/remote_actions';
import { sleepFor } from '../../util/promise';
import type { StatementEntry } from './statement_entries';
import { makeFastClock } from './testing/fast_clock';
import type { PayerActions } from './testing/payer';

const PAYMENTS = Number(process.env.PAYMENTS ?? 16);
const AT_ONCE = 4;
/** Few enough for the history that the service tells. */
const PAYMENTS_PER_PERSON = Math.min(25, PAYMENTS / AT_ONCE);
const SPEED = 400;
const START = Date.now();
const FUNDS = 400_000_000;

interface Person {
  line: string;
  folder: string;
  process: RemoteProcess<PayerActions>;
  hasToSignIn?: boolean;
}

/** No two are over the same sum, so that the ledger tells them apart. */
interface Payment {
  kind: 'send' | 'withdrawal';
  kobo: number;
}

let network: Network;
let friend: Person;
let people = 0;
let arrived = 0;
const counts = { payments: 0, attempts: 0, kills: 0, signOuts: 0, expired: 0, givenUp: 0 };
const ends: Record<string, number> = {};

beforeAll(async () => {
  network = await startNetwork({ clock: makeFastClock(START, SPEED), nodeCount: 1 });
  friend = await startPerson();
}, 60_000);
afterAll(async () => {
  await end(friend);
  await network.stop();
});

const random = (count: number) => Math.floor(Math.random() * count);

function letThingsFail(): void {
  const SEND = 'eth_sendRawTransaction';
  const late = { mineAfterMs: 200_000 };
  const faults: Array<[oneIn: number, Fault]> = [
    [40, { refuse: true }],
    [40, { loseAnswer: true }],
    [8, { on: SEND, loseAnswer: true }],
    [8, { on: SEND, forget: true }],
    [8, { on: SEND, ...late }],
    [8, { on: SEND, revert: true }],
    [5, { on: 'POST /naira/withdrawals/burn', loseAnswer: true }],
    [5, { on: 'POST /naira/withdrawals/burn', status: 500 }],
    [10, { on: 'POST /naira/withdrawals', loseAnswer: true }],
    [10, { on: 'GET /naira/withdrawals', status: 503 }],
    [10, { on: 'GET /zeltox/history', status: 503 }],
  ];
  for (const [oneIn, fault] of faults) {
    network.faults.add({ at: 'accounts.devnet.test', when: () => random(oneIn) === 0, ...fault });
  }
}

function run(folder: string): Promise<RemoteProcess<PayerActions>> {
  const args = [JSON.stringify(network.deployment), folder, String(START), String(SPEED)];
  return startRemoteProcess(new URL('./testing/payer.ts', import.meta.url), args);
}

async function startPerson(): Promise<Person> {
  const folder = mkdtempSync(path.join(tmpdir(), 'zelto-payer-'));
  const process = await run(folder);
  return { folder, process, line: await process.do('signUp', `payer${++people}`) };
}

async function end({ process, folder }: Person): Promise<void> {
  await process.kill();
  rmSync(folder, { recursive: true, force: true });
}

/** What goes wrong on the person's own side while a payment is under way. */
async function disturb(person: Person): Promise<void> {
  await sleepFor(random(150));
  const { accounts, payments } = network.accountService;
  const disturbance = random(12);
  if (disturbance === 0) {
    counts.kills += 1;
    await person.process.kill();
    person.process = await run(person.folder);
  } else if (disturbance === 1) {
    counts.signOuts += 1;
    person.hasToSignIn = true;
    await person.process.do('signOut');
  } else if (disturbance === 2) {
    counts.expired += 1;
    person.hasToSignIn = true;
    accounts.expireTokens(person.line);
  } else if (disturbance === 3) {
    for (const { id, status } of payments.listWithdrawals(person.line)) {
      if (status !== 'awaiting_burn') continue;
      counts.givenUp += 1;
      payments.giveUpWithdrawal(id);
    }
  }
}

async function tryOnce({ process }: Person, { kind, kobo }: Payment): Promise<string> {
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

/** As people do: they pay again whatever seems not to have happened. */
async function pay(person: Person, payment: Payment): Promise<void> {
  counts.payments += 1;
  for (let attempt = 0; attempt < 4; attempt++) {
    counts.attempts += 1;
    const [result] = await Promise.all([tryOnce(person, payment), disturb(person)]);
    ends[result] = (ends[result] ?? 0) + 1;
    if (result === 'done') return;
    if (await isShown(person, payment)) return;
  }
}

async function isShown(person: Person, { kind, kobo }: Payment): Promise<boolean> {
  const entries = await readStatement(person);
  const rows = entries.filter(entry => entry.kind === kind && entry.kobo === kobo);
  return rows.some(({ status }) => status === 'ok' || status === 'pending');
}

async function readStatement(person: Person): Promise<StatementEntry[]> {
  for (;;) {
    if (person.hasToSignIn) {
      person.hasToSignIn = (await person.process.do('signIn', person.line)) !== null;
    }
    const read = await person.process.do('refresh').catch(() => null);
    if (read?.statement.ok) return read.statement.value;
  }
}

async function payAll(person: Person): Promise<void> {
  for (let number = 0; number < PAYMENTS_PER_PERSON; number++) {
    await pay(person, { kind: random(2) ? 'send' : 'withdrawal', kobo: 20_000 + number });
  }
}

async function startWithMoney(): Promise<Person> {
  const person = await startPerson();
  const funds = await person.process.do('deposit', FUNDS);
  if (!funds.ok) throw new Error(funds.error);
  network.accountService.payments.payDeposit(funds.value.reference);
  return person;
}

/** What a row has done to the balance. */
function effectOf({ kind, kobo, status }: StatementEntry): number {
  if (status === 'failed') return 0;
  return kind === 'deposit' || kind === 'receive' ? kobo : -kobo;
}

async function checkLedger(person: Person): Promise<void> {
  const { accounts, chain, payments } = network.accountService;
  const isOpen = ({ status }: StatementEntry) => status === 'pending';
  await expect
    .poll(async () => (await readStatement(person)).filter(isOpen), { timeout: 20_000 })
    .toEqual([]);
  const { balance, statement } = await person.process.do('refresh');
  const kobo = payments.koboOf(person.line);
  expect(balance).toEqual({ kobo, live: true });
  const entries = statement.ok ? statement.value : [];
  expect(entries.reduce((sum, entry) => sum + effectOf(entry), 0)).toBe(kobo);

  const wallet = accounts.walletOf(person.line);
  const out = chain.listTransfers({ wallet }).filter(({ sender }) => sender === wallet);
  const sent = out.filter(({ receiver }) => receiver).map(({ units }) => units);
  const withdrawals = payments.listWithdrawals(person.line);
  const paidOut = withdrawals.filter(({ status }) => status === 'paid').map(one => one.kobo);
  expect([sent.length, paidOut.length]).toEqual([new Set(sent).size, new Set(paidOut).size]);
  const burns = out.filter(({ receiver }) => !receiver).map(({ hash }) => hash);
  const settled = withdrawals.filter(({ status }) => ['paid', 'refunded'].includes(status));
  expect(burns.sort()).toEqual(settled.map(({ burn }) => burn).sort());
  arrived += sent.length + paidOut.length;
}

test(
  'nothing is paid twice, no burn is lost, and statements equal the ledger',
  async () => {
    while (counts.payments < PAYMENTS) {
      const persons = await Promise.all(Array.from({ length: AT_ONCE }, startWithMoney));
      letThingsFail();
      await Promise.all(persons.map(payAll));
      network.faults.clear();
      for (const person of persons) await checkLedger(person);
      await Promise.all(persons.map(end));
    }
    const payouts = network.accountService.payments.listPayouts();
    expect(new Set(payouts.map(({ withdrawal }) => withdrawal)).size).toBe(payouts.length);
    if (process.env.PAYMENTS) console.log({ ...counts, arrived, ends });
  },
  60_000 + 1000 * PAYMENTS,
);
