/**
 * Simulates the blockchain: a registry of Zeltolines, a token, and transactions. Each wallet signs its
 * transactions and numbers them (the nonce), and the chain executes them in this order.
 */
import { randomBytes } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import type { Context } from '../context';
import { HOSTS } from '../deployment';
import {
  hashName,
  REGISTRY,
  readAddress,
  readCall,
  readText,
  select,
  word,
  writeText,
} from './abi';
import { readTransaction, type Transaction } from './transactions';

const RESOLVER = `0x${'e6'.repeat(20)}`;
export const TOKEN = `0x${'a1'.repeat(20)}`;
/**
 * Each transaction is charged for this amount of gas, whatever its own limit says, and
 * `eth_estimateGas` answers with it. At the lowest price, one transaction costs 50,000 *
 * 10,000,000 = 500,000,000,000.
 */
const GAS = 50_000n;
export const LOWEST_GAS_PRICE = 10_000_000n;

const SCHEMA = `
  create table if not exists lines (node text primary key, vessa text, wallet text);
  create table if not exists balances (
    asset text, owner text, units text not null, primary key (asset, owner)
  );
  create table if not exists transactions (
    position integer primary key, hash text unique, sender text, target text, data text, fee text,
    minedAt real, reverts integer, status integer
  );
  create table if not exists transfers (
    position integer primary key, hash text, sender text, receiver text, units text, minedAt real
  );
`;

type Payment = Pick<Transaction, 'sender' | 'to' | 'data'>;

interface StoredTransaction {
  hash: string;
  sender: string;
  target: string;
  data: string;
  fee: string;
  reverts: 0 | 1;
  /** Null until the transaction is mined. Then 1 if it succeeded, and 0 if it failed. */
  status: 0 | 1 | null;
}

/** A transfer of naira. Newly created (minted) naira have no sender, destroyed (burned) ones no receiver. */
interface Transfer {
  hash: string;
  sender: string | null;
  receiver: string | null;
  units: bigint;
  minedAt: number;
}

/** An error that is sent to the client as the answer to its call. */
class ChainError extends Error {}

export class Chain {
  /** The current price of gas. Transactions that offer less wait until the price falls. */
  gasPrice = LOWEST_GAS_PRICE;

  constructor(
    private readonly database: Database,
    private readonly context: Pick<Context, 'clock' | 'faults'>,
  ) {
    database.exec(SCHEMA);
  }

  /** Registers the account and the wallet of a Zeltoline. */
  bindLine(line: string, vessaId: string, wallet: string): void {
    const node = hashName(`${line}.zeltoline`);
    this.run('insert or replace into lines values (?, ?, ?)', node, vessaId, wallet);
  }

  balanceOf(asset: 'gas' | 'token', owner: string): bigint {
    const query = 'select units from balances where asset = ? and owner = ?';
    // Amounts are kept as decimal text because they can exceed what a JavaScript number holds
    // exactly. An owner without a row has 0. Addresses are lower-cased here and in `give`, so that
    // both find the same row however the caller writes them.
    return BigInt(this.get<{ units: string }>(query, asset, owner.toLowerCase())?.units ?? 0);
  }

  /** Changes a balance without a transaction. `units` may be negative. */
  give(asset: 'gas' | 'token', owner: string, units: bigint): void {
    const balance = this.balanceOf(asset, owner) + units;
    if (balance < 0n) throw new ChainError('execution reverted: transfer amount exceeds balance');
    const row = [asset, owner.toLowerCase(), String(balance)];
    this.run('insert or replace into balances values (?, ?, ?)', ...row);
  }

  /** Mints an amount in a transaction that is mined immediately. Returns its hash. */
  issue(asset: 'gas' | 'token', receiver: string, units: bigint): string {
    const hash = `0x${randomBytes(32).toString('hex')}`;
    // The row has no sender, so it does not raise the nonce of a wallet, and its status is 1 from
    // the start, so `mine` does not pick it up.
    this.run('insert into transactions (hash, status) values (?, 1)', hash);
    this.give(asset, receiver, units);
    if (asset === 'token') this.record(hash, { sender: null, receiver, units });
    return hash;
  }

  /** Returns the naira transfers of one wallet or one transaction, the newest first. */
  listTransfers(by: { wallet: string } | { hash: string }): Transfer[] {
    this.mine();
    const rows = this.all<Transfer & { units: string }>(
      'select * from transfers where ? in (hash, sender, receiver) order by position desc',
      'hash' in by ? by.hash : by.wallet,
    );
    return rows.map(row => ({ ...row, units: BigInt(row.units) }));
  }

  // biome-ignore lint/suspicious/noExplicitAny: each method has parameters of its own
  answer(method: string, [first, second]: any[]): unknown {
    // Nothing here executes transactions in the background. Each call first catches up with the
    // clock, so that balances, counts and receipts include whatever has become due since the last
    // call.
    this.mine();
    switch (method) {
      case 'eth_call':
        return this.read(first.to.toLowerCase(), first.data);
      case 'eth_getBalance':
        return toHex(this.balanceOf('gas', first));
      case 'eth_gasPrice':
        return toHex(this.gasPrice);
      case 'eth_getTransactionCount':
        return toHex(this.countTransactions(first, second === 'latest'));
      case 'eth_estimateGas':
        this.tryOut({ ...first, sender: first.from });
        return toHex(GAS);
      case 'eth_sendRawTransaction':
        return this.take(readTransaction(first));
      case 'eth_getTransactionByHash':
        return this.find(first) ? { hash: first } : null;
      case 'eth_getTransactionReceipt': {
        // Null covers both an unknown hash and a transaction that still waits. The client can tell
        // them apart with `eth_getTransactionByHash`, which finds waiting ones, too.
        const status = this.find(first)?.status ?? null;
        return status === null ? null : { transactionHash: first, status: toHex(status) };
      }
      default:
        throw new ChainError(`the method ${method} does not exist`);
    }
  }

  private read(contract: string, data: string): string {
    const { name, words } = readCall(data);
    const query = 'select * from lines where node = ?';
    const line = this.get<{ vessa: string; wallet: string }>(query, words[0]);
    // The key is the lower-cased contract address followed by the method's selector, so a known
    // method sent to the wrong contract falls through to the empty answer.
    switch (contract + name) {
      case REGISTRY + select('resolver(bytes32)'):
        return `0x${word(line ? RESOLVER : 0)}`;
      case RESOLVER + select('addr(bytes32)'):
        return `0x${word(line?.wallet ?? 0)}`;
      case RESOLVER + select('text(bytes32,string)'):
        // The first two words are the node and the offset of the string, so the text itself starts
        // at index 2. Another key than 'vessa' or an unregistered line gives an empty text, not an
        // error.
        return writeText(readText(words.slice(2)) === 'vessa' ? (line?.vessa ?? '') : '');
      case TOKEN + select('balanceOf(address)'):
        return `0x${word(this.balanceOf('token', readAddress(words[0])))}`;
      default:
        return '0x';
    }
  }

  private take({ hash, sender, nonce, gasLimit, gasPrice, to, data }: Transaction): string {
    // Checked before the nonce. Otherwise a transaction that is sent twice would be refused as
    // "nonce too low", and the client could not see that its first attempt had arrived.
    if (this.find(hash)) throw new ChainError('already known');
    // Waiting transactions count, too, so a wallet can queue several. With two mined and one
    // waiting, the only nonce accepted is 3.
    const next = this.countTransactions(sender);
    if (nonce !== next) throw new ChainError(nonce < next ? 'nonce too low' : 'nonce too high');
    // The balance must cover the full gas limit, although only `GAS` is charged later. With a
    // limit of 60,000 at the lowest price, the wallet needs 600,000,000,000 but pays
    // 500,000,000,000.
    if (this.balanceOf('gas', sender) < gasLimit * gasPrice) {
      throw new ChainError('insufficient funds for gas * price + value');
    }
    const takeFault = <Name extends 'forget' | 'mineAfterMs' | 'revert'>(name: Name) =>
      this.context.faults.take(name, HOSTS.accounts, ['eth_sendRawTransaction'])?.[name];
    // The client gets the hash as if all had gone well, but nothing is stored: later calls do not
    // find the transaction, and its nonce stays free.
    if (takeFault('forget')) return hash;
    this.run(
      `insert into transactions (hash, sender, target, data, fee, minedAt, reverts)
        values (?, ?, ?, ?, ?, ?, ?)`,
      ...[hash, sender, to, data, String(GAS * gasPrice)],
      this.context.clock() + (takeFault('mineAfterMs') ?? 0),
      Number(takeFault('revert') ?? false),
    );
    this.mine();
    return hash;
  }

  /**
   * Executes the waiting transactions that are due, offer a high enough fee, and come from a wallet that can
   * pay it. If one has to wait, the later ones of its wallet wait, too.
   */
  mine(): void {
    const waiting = this.all<StoredTransaction & { minedAt: number }>(
      'select * from transactions where status is null order by position',
    );
    // Holds the wallets that have a transaction waiting in this pass. The rows come in the order
    // in which `take` accepted them, which is the nonce order of each wallet. If nonce 4 offers
    // too little, nonce 5 is held back even if it offers enough, while other wallets go on.
    const late = new Set<string>();
    for (const transaction of waiting) {
      const isCheap = BigInt(transaction.fee) < GAS * this.gasPrice;
      const isLate = transaction.minedAt > this.context.clock();
      const isPoor = this.balanceOf('gas', transaction.sender) < BigInt(transaction.fee);
      if (isCheap || isLate || isPoor) late.add(transaction.sender);
      if (late.has(transaction.sender)) continue;
      const status = Number(this.carryOut(transaction));
      this.run('update transactions set status = ? where hash = ?', status, transaction.hash);
    }
  }

  /** Executes transactions at once that would have to wait because of `mineAfterMs`. */
  mineLate(): void {
    this.run('update transactions set minedAt = 0 where status is null');
    this.mine();
  }

  private carryOut({ hash, sender, target, data, fee, reverts }: StoredTransaction): boolean {
    // The fee is taken first and outside the `try`, so a failed transaction still pays it. `mine`
    // has already checked that the balance covers it.
    this.give('gas', sender, -BigInt(fee));
    if (reverts) return false;
    try {
      this.record(hash, this.pay({ sender, to: target, data }));
      return true;
    } catch {
      return false;
    }
  }

  private tryOut(payment: Payment): void {
    // The savepoint lets `pay` really change balances and then drops the changes. A rollback alone
    // would leave the savepoint open, so it is released as well. Both run after success and
    // failure, and an error from `pay` still reaches the caller.
    this.database.exec('savepoint attempt');
    try {
      this.pay(payment);
    } finally {
      this.database.exec('rollback to attempt; release attempt');
    }
  }

  private pay({ sender, to, data }: Payment): Omit<Transfer, 'hash' | 'minedAt'> {
    const { name, words } = readCall(data);
    const isTransfer = name === select('transfer(address,uint256)');
    if (to.toLowerCase() !== TOKEN || (!isTransfer && name !== select('burn(uint256)'))) {
      throw new ChainError('execution reverted');
    }
    const units = BigInt(`0x${isTransfer ? words[1] : words[0]}`);
    const receiver = isTransfer ? readAddress(words[0]) : null;
    // The debit comes first because it can throw. If the balance is too low, nothing has changed
    // yet and `carryOut` has nothing to undo. The receiver's balance is read afterwards, so a
    // transfer to oneself ends at the old balance.
    this.give('token', sender, -units);
    if (receiver) this.give('token', receiver, units);
    return { sender, receiver, units };
  }

  private record(hash: string, transfer: Omit<Transfer, 'hash' | 'minedAt'>): void {
    const { sender, receiver, units } = transfer;
    this.run(
      'insert into transfers (hash, sender, receiver, units, minedAt) values (?, ?, ?, ?, ?)',
      ...[hash, sender, receiver, String(units), this.context.clock()],
    );
  }

  private find(hash: string): StoredTransaction | undefined {
    return this.get('select * from transactions where hash = ?', hash);
  }

  private countTransactions(sender: string, onlyMined = false): number {
    const query = `select count(*) as count from transactions where sender = ?
      ${onlyMined ? 'and status is not null' : ''}`;
    return this.get<{ count: number }>(query, sender.toLowerCase())?.count ?? 0;
  }

  private run(sql: string, ...values: unknown[]): void {
    this.database.prepare(sql).run(...values);
  }

  private get<Row>(sql: string, ...values: unknown[]): Row | undefined {
    return this.database.prepare(sql).get(...values) as Row | undefined;
  }

  private all<Row>(sql: string, ...values: unknown[]): Row[] {
    return this.database.prepare(sql).all(...values) as Row[];
  }
}

function toHex(value: bigint | number): string {
  return `0x${value.toString(16)}`;
}
