/**
 * Simulates the service that moves naira between banks and the chain.
 *
 * - Deposit: once it is paid, its amount is created on the chain (minted).
 * - Withdrawal: the client destroys the amount on the chain (burns it) and reports that transaction. Then the
 *   service pays the bank account. If the withdrawal has expired or the amount is wrong, it mints the burned
 *   naira again.
 */
import { randomBytes } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import { type Accounts, type Answer, accept, type Fields, refuse } from './accounts';
import { type Chain, TOKEN } from './chain';
import { CHAIN_ID } from './transactions';

const DECIMALS = 6;
const UNITS_PER_KOBO = 10n ** BigInt(DECIMALS - 2);
const DEPOSIT_FEE_PERCENT = 1;
const WITHDRAWAL_FEE_KOBO = 5000;
/**
 * If a wallet has less than this for transaction fees ("gas"), it can get this amount. It is enough for about
 * thirty transactions.
 */
const GAS_GIFT = 15n * 10n ** 12n;
const BANKS = [
  { code: '044', name: 'Harmattan Bank' },
  { code: '058', name: 'Atlantic Trust' },
  { code: '070', name: 'Baobab Microfinance' },
];

const SCHEMA = `
  create table if not exists deposits (
    reference text primary key, line text, kobo integer, status text, createdAt real, mint text
  );
  create table if not exists withdrawals (
    id integer primary key, line text, kobo integer, bank text, account text, status text,
    createdAt real, burn text unique
  );
  create table if not exists payouts (withdrawal integer, kobo integer);
`;

export interface Deposit {
  reference: string;
  line: string;
  kobo: number;
  status: 'pending' | 'minted';
  createdAt: number;
  mint: string | null;
}

export interface Withdrawal {
  id: number;
  line: string;
  kobo: number;
  bank: string;
  account: string;
  /** "expired" if the service has cancelled the withdrawal. */
  status: 'awaiting_burn' | 'paid' | 'expired' | 'refunded';
  createdAt: number;
  burn: string | null;
}

/** Handles a client's request. `line` is the Zeltoline that is signed in. */
type Request = (call: { line: string; id: string; fields: Fields; origin: string }) => Answer;

export class Payments {
  constructor(
    private readonly database: Database,
    private readonly chain: Chain,
    private readonly accounts: Accounts,
    private readonly clock: () => number,
  ) {
    database.exec(SCHEMA);
  }

  /** Simulates a payment on the checkout page. */
  payDeposit(reference: string): void {
    const deposit = this.list<Deposit>('deposits', 'reference', reference)[0];
    if (deposit?.status !== 'pending') return;
    const units = BigInt(deposit.kobo - feeOf(deposit)) * UNITS_PER_KOBO;
    const mint = this.chain.issue('token', this.accounts.walletOf(deposit.line), units);
    this.run(
      `update deposits set status = 'minted', mint = ? where reference = ?`,
      mint,
      reference,
    );
  }

  /**
   * Cancels a withdrawal if the client has not burned (destroyed) its naira yet. If the client reports the
   * burn later, the amount is refunded.
   */
  giveUpWithdrawal(id: number): void {
    const query = `update withdrawals set status = 'expired' where id = ? and status = 'awaiting_burn'`;
    this.run(query, id);
  }

  listDeposits(line: string): Deposit[] {
    return this.list('deposits', 'line', line);
  }

  listWithdrawals(line: string): Withdrawal[] {
    this.settle();
    return this.list('withdrawals', 'line', line);
  }

  /** Returns the payouts to banks, in kobo (hundredths of a naira). */
  listPayouts(): Array<{ withdrawal: number; kobo: number }> {
    this.settle();
    return this.database.prepare('select * from payouts').all() as never;
  }

  /** Returns the balance of the Zeltoline's wallet in kobo. */
  koboOf(line: string): number {
    this.settle();
    this.chain.mine();
    const units = this.chain.balanceOf('token', this.accounts.walletOf(line));
    return Number(units / UNITS_PER_KOBO);
  }

  readonly config = (): Answer =>
    accept({
      token_address: TOKEN,
      chain_id: Number(CHAIN_ID),
      symbol: 'NGN',
      decimals: String(DECIMALS),
    });

  readonly requests: Record<string, Request> = {
    'GET /zeltox/history': ({ line, fields }) =>
      accept({ items: this.describeHistory(line).slice(0, Number(fields.limit)) }),
    'POST /zeltox/gas': ({ line }) => {
      const wallet = this.accounts.walletOf(line);
      const isPoor = this.chain.balanceOf('gas', wallet) < GAS_GIFT;
      return accept(
        isPoor
          ? { funded: true, tx_hash: this.chain.issue('gas', wallet, GAS_GIFT) }
          : { funded: false },
      );
    },
    'GET /naira/deposits': ({ line }) =>
      accept({
        deposits: this.listDeposits(line).map(deposit => ({
          reference: deposit.reference,
          amount: amountOf(deposit.kobo),
          fee: amountOf(feeOf(deposit)),
          status: deposit.status,
          created_at: deposit.createdAt,
          mint_tx: deposit.mint,
        })),
      }),
    'POST /naira/deposits': ({ line, fields, origin }) => {
      const reference = randomBytes(8).toString('hex');
      this.run(
        `insert into deposits values (?, ?, ?, 'pending', ?, null)`,
        ...[reference, line, koboOf(fields.amount), this.clock()],
      );
      return accept({ reference, checkout_url: `${origin}/naira/checkout/${reference}` });
    },
    'GET /naira/banks': () => accept({ banks: BANKS }),
    'POST /naira/resolve': ({ fields }) =>
      /^0/.test(fields.account_number)
        ? accept({ account_name: `Holder of ${fields.account_number}` })
        : accept({}),
    'GET /naira/withdrawals/quote': ({ fields }) => {
      const kobo = koboOf(fields.amount);
      const [fee, payout] = [WITHDRAWAL_FEE_KOBO, kobo - WITHDRAWAL_FEE_KOBO].map(amountOf);
      return accept({ amount: amountOf(kobo), fee, payout });
    },
    'GET /naira/withdrawals': ({ line, id }) => {
      const all = this.listWithdrawals(line);
      if (!id) return accept({ withdrawals: all.map(describeWithdrawal) });
      const one = all.find(withdrawal => String(withdrawal.id) === id);
      return one ? accept(describeWithdrawal(one)) : refuse(404);
    },
    'POST /naira/withdrawals': ({ line, fields }) => {
      const kobo = koboOf(fields.amount);
      const { lastInsertRowid: id } = this.run(
        `insert into withdrawals (line, kobo, bank, account, status, createdAt)
          values (?, ?, ?, ?, 'awaiting_burn', ?)`,
        ...[line, kobo, fields.bank_code, fields.account_number, this.clock()],
      );
      const burn_units = String(BigInt(kobo) * UNITS_PER_KOBO);
      return accept({ id: Number(id), burn_units, status: 'awaiting_burn' });
    },
    'POST /naira/withdrawals/burn': ({ line, id, fields }) => {
      const known = this.listWithdrawals(line).find(withdrawal => String(withdrawal.id) === id);
      if (!known) return refuse(404);
      if (known.burn !== fields.tx_hash) {
        const isTaken = this.list('withdrawals', 'burn', fields.tx_hash).length > 0;
        if (known.burn || isTaken) return { status: 409, body: { error: 'Another burn is known' } };
        this.run('update withdrawals set burn = ? where id = ?', fields.tx_hash, id);
        this.settle();
      }
      return accept({ status: this.list<Withdrawal>('withdrawals', 'id', id)[0].status });
    },
  };

  /** Returns the HTML of the checkout page. Its button pays the deposit. */
  readonly checkOut = (reference: string, fields: Fields): string => {
    if (fields.pay) this.payDeposit(reference);
    const deposit = this.list<Deposit>('deposits', 'reference', reference)[0];
    const button = '<form><button name="pay" value="now">Pay</button></form>';
    return `<!doctype html><title>Checkout</title><h1>${deposit ? amountOf(deposit.kobo) : 0} NGN</h1>
      ${deposit?.status === 'pending' ? button : 'Paid. You can go back to the application.'}`;
  };

  private describeHistory(line: string): object[] {
    const wallet = this.accounts.walletOf(line);
    return this.chain.listTransfers({ wallet }).map(transfer => {
      const { hash, sender, receiver, units, minedAt } = transfer;
      const other = sender === wallet ? receiver : sender;
      const isSelf = sender === receiver;
      return {
        hash,
        log_index: 0,
        direction: isSelf ? 'self' : sender === wallet ? 'out' : 'in',
        mint: !sender,
        burn: !receiver,
        value: String(units),
        asset: { address: TOKEN },
        counterparty_zeltoline: other && this.accounts.lineOf(other),
        ts: Math.floor(minedAt / 1000),
      };
    });
  }

  /**
   * For each withdrawal whose naira the client has destroyed on the chain: pays out the amount, or refunds it
   * if the withdrawal has expired or the amount is wrong.
   */
  private settle(): void {
    const open = this.database
      .prepare(
        `select * from withdrawals where burn is not null and status in ('awaiting_burn', 'expired')`,
      )
      .all() as Array<Withdrawal & { burn: string }>;
    for (const { id, line, kobo, status, burn } of open) {
      const wallet = this.accounts.walletOf(line);
      const burned = this.chain
        .listTransfers({ hash: burn })
        .find(({ sender, receiver }) => sender === wallet && !receiver);
      if (!burned) continue;
      const isWanted = status === 'awaiting_burn' && burned.units === BigInt(kobo) * UNITS_PER_KOBO;
      if (isWanted) {
        this.run('insert into payouts values (?, ?)', id, kobo - WITHDRAWAL_FEE_KOBO);
      } else {
        this.chain.issue('token', wallet, burned.units);
      }
      const outcome = isWanted ? 'paid' : 'refunded';
      this.run('update withdrawals set status = ? where id = ?', outcome, id);
    }
  }

  private list<Row>(table: string, column: string, value: unknown): Row[] {
    return this.database
      .prepare(`select * from ${table} where ${column} = ? order by rowid desc`)
      .all(value) as Row[];
  }

  private run(sql: string, ...values: unknown[]) {
    return this.database.prepare(sql).run(...values);
  }
}

function describeWithdrawal({ id, kobo, bank, account, status, createdAt, burn }: Withdrawal) {
  return {
    id,
    amount: amountOf(kobo),
    status,
    account_number: account,
    bank_name: BANKS.find(({ code }) => code === bank)?.name,
    created_at: new Date(createdAt).toISOString(),
    burn_tx: burn,
  };
}

function feeOf({ kobo }: Deposit): number {
  return Math.floor((kobo * DEPOSIT_FEE_PERCENT) / 100);
}

function koboOf(amount: string): number {
  return Math.round(Number(amount) * 100);
}

function amountOf(kobo: number): string {
  return (kobo / 100).toFixed(2);
}
