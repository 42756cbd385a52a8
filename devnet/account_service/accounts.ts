/** Stores accounts with their names and Zeltolines, and checks passwords and recovery words. */
import { randomBytes, randomInt } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import type { Chain } from './chain';

/**
 * Keeps accounts, reserved Zeltolines and sign-in tokens in three tables and turns each request
 * into a status and a body. Signing up takes two steps: a reservation fixes the number, name and
 * wallet for 30 minutes, and the sign-up turns it into an account and registers it on the chain.
 * Signing in creates a token, which later requests exchange for the Zeltoline. Expired
 * reservations are not removed by a timer, but whenever someone reserves or signs up.
 */
const HOLD_MS = 30 * 60_000;

/**
 * Existing tables are kept, so a database can be opened again with its accounts. The inserts below
 * give values by position, so a change in the order of the columns must be made there too.
 */
const SCHEMA = `
  create table if not exists accounts (
    number text primary key, username text unique, vessa text unique, wallet text,
    accountKey text, salt text, accessKey text, eliteLine text, eliteActive integer
  );
  create table if not exists holds (
    hold text primary key, number text unique, username text, vessa text unique, wallet text,
    endsAt real
  );
  create table if not exists tokens (token text primary key, number text);
`;

interface Account {
  number: string;
  username: string;
  vessa: string;
  wallet: string;
  accountKey: string;
  salt: string;
  accessKey: string;
  eliteLine: string | null;
  eliteActive: 0 | 1 | null;
}

export interface Answer {
  status: number;
  body: object;
}

/** The fields of a request. All values are texts. */
export type Fields = Record<string, string>;

export class Accounts {
  constructor(
    private readonly database: Database,
    private readonly chain: Chain,
    private readonly clock: () => number,
  ) {
    database.exec(SCHEMA);
  }

  /**
   * Checks whether a user name is valid and free. This does not reserve it, so another account can take it
   * before the sign-up.
   */
  checkUsername(username: string): Answer {
    const reason = this.findProblem(username);
    return accept(reason ? { available: false, reason } : { available: true });
  }

  /**
   * Reserves a new Zeltoline on each call, and releases the one that the same account had reserved before.
   */
  holdLine({ username, vessa_id, evm_address }: Fields): Answer {
    const problem = this.findProblem(username);
    if (problem) return refuse(409, problem);
    if (this.find('vessa', vessa_id))
      return refuse(409, 'This private key has a Zeltoline already');
    // Must come before the insert, because a vessa can be in the table only once. It also frees
    // expired numbers before a new one is drawn.
    this.run('delete from holds where endsAt <= ? or vessa = ?', this.clock(), vessa_id);
    const number = this.drawNumber();
    const hold = randomBytes(16).toString('hex');
    // Follows the order of the columns in the table. The name is not unique there, so two people
    // can hold the same name at once, and the first to sign up gets it.
    const row = [hold, number, username, vessa_id, evm_address, this.clock() + HOLD_MS];
    this.run('insert into holds values (?, ?, ?, ?, ?, ?)', ...row);
    return accept({ number, hold });
  }

  /** Creates an account with a reserved Zeltoline. Each reservation can only be used once. */
  signUp({ number, hold, account_key, salt, access_key }: Fields): Answer {
    // Runs first, so that the query below can only find reservations that are still valid.
    this.run('delete from holds where endsAt <= ?', this.clock());
    const held = this.get<{ username: string; vessa: string; wallet: string }>(
      'select * from holds where hold = ? and number = ?',
      ...[hold, number],
    );
    if (!held)
      return refuse(410, 'This Zeltoline is no longer held for you. Go back and get another');
    // Another account may have taken the name since the reservation. In that case the reservation
    // stays in place, because it is deleted only after this check.
    const problem = this.findProblem(held.username);
    if (problem) return refuse(409, problem);
    this.run('delete from holds where hold = ?', hold);
    this.run(
      'insert into accounts values (?, ?, ?, ?, ?, ?, ?, null, null)',
      ...[number, held.username, held.vessa, held.wallet, account_key, salt, access_key],
    );
    // Comes after the insert, so a refused sign-up leaves nothing on the chain.
    this.chain.bindLine(number, held.vessa, held.wallet);
    return accept({ token: this.makeToken(number) });
  }

  tellSalt(number: string): Answer {
    const account = this.find('number', number);
    return account ? accept({ salt: account.salt }) : refuse(404);
  }

  /**
   * Checks two keys in turn. An unknown number and a wrong access key both give 401; a right
   * access key with a wrong account key gives 403.
   */
  logIn({ number, access_key, account_key }: Fields): Answer {
    const account = this.find('number', number);
    if (account?.accessKey !== access_key) return refuse(401);
    return account.accountKey === account_key ? this.signIn(account) : refuse(403);
  }

  /** Sets a new password and signs out all other devices. */
  resetPassword({ number, account_key, salt, access_key }: Fields): Answer {
    const account = this.find('number', number);
    if (account?.accountKey !== account_key) return refuse(403);
    // The old tokens must go before signIn makes a new one, or the new one would be deleted with
    // them.
    this.expireTokens(number);
    this.run(
      'update accounts set salt = ?, accessKey = ? where number = ?',
      ...[salt, access_key, number],
    );
    // The account was read before the update, but signIn uses only fields that the update leaves
    // alone.
    return this.signIn(account);
  }

  /**
   * Finds the account by its vessa. Without a second Zeltoline, elite_number is null and
   * elite_active is false, because the empty column is turned into a boolean.
   */
  describe(vessaId: string): Answer {
    const account = this.find('vessa', vessaId);
    if (!account) return refuse(404);
    const { number, username, eliteLine, eliteActive } = account;
    const elite = { elite_number: eliteLine, elite_active: Boolean(eliteActive) };
    return accept({ number, username, ...elite });
  }

  /** Returns the Zeltoline of the account that is signed in with this token. */
  findSignedIn(token: string): string | undefined {
    return this.get<{ number: string }>('select * from tokens where token = ?', token)?.number;
  }

  /** Signs out all devices of the account with this Zeltoline. */
  expireTokens(number: string): void {
    this.run('delete from tokens where number = ?', number);
  }

  /**
   * The account must exist; an unknown number throws.
   */
  walletOf(number: string): string {
    return this.find('number', number)!.wallet;
  }

  /** Returns the Zeltoline to which this wallet belongs. */
  lineOf(wallet: string): string | undefined {
    return this.find('wallet', wallet)?.number;
  }

  /**
   * Does not check the name itself. The column is unique, so a name that another account has makes
   * the database throw.
   */
  changeUsername(number: string, username: string): void {
    this.run('update accounts set username = ? where number = ?', ...[username, number]);
  }

  /** Gives the account a second, paid Zeltoline. */
  giveEliteLine(number: string, eliteLine: string): void {
    const { vessa, wallet } = this.find('number', number)!;
    // Binds the second number to the same vessa and wallet. The first number stays the key of the
    // account and keeps its own binding.
    this.chain.bindLine(eliteLine, vessa, wallet);
    this.run(
      'update accounts set eliteLine = ?, eliteActive = 1 where number = ?',
      ...[eliteLine, number],
    );
  }

  /**
   * Returns the reason why a name cannot be used, or undefined if it can. Names need 3 to 20
   * characters, so "ab" is refused, as is "Amaka" for its capital. Only accounts count as taken,
   * not reservations.
   */
  private findProblem(username: string): string | undefined {
    if (!/^[a-z0-9._]{3,20}$/.test(username))
      return 'This username has characters that we cannot use';
    return this.find('username', username) && `@${username} is already taken`;
  }

  /**
   * Gives "09" and nine digits: 42 becomes 09000000042. Draws again if the number is reserved or
   * belongs to an account, so it would not end if every number were in use.
   */
  private drawNumber(): string {
    const number = `09${String(randomInt(10 ** 9)).padStart(9, '0')}`;
    const isHeld = this.get('select * from holds where number = ?', number);
    return isHeld || this.find('number', number) ? this.drawNumber() : number;
  }

  private signIn({ number, username, vessa }: Account): Answer {
    return accept({ token: this.makeToken(number), username, vessa_id: vessa });
  }

  /**
   * Adds a row and leaves earlier tokens alone, so several devices can be signed in to one
   * account.
   */
  private makeToken(number: string): string {
    const token = randomBytes(24).toString('base64url');
    this.run('insert into tokens values (?, ?)', token, number);
    return token;
  }

  private find(
    column: 'number' | 'username' | 'vessa' | 'wallet',
    value: string,
  ): Account | undefined {
    // The column name becomes part of the SQL, since SQLite cannot bind names. The parameter's
    // type limits it to four columns; the value is bound.
    return this.get(`select * from accounts where ${column} = ?`, value);
  }

  private run(sql: string, ...values: unknown[]): void {
    this.database.prepare(sql).run(...values);
  }

  private get<Row>(sql: string, ...values: unknown[]): Row | undefined {
    return this.database.prepare(sql).get(...values) as Row | undefined;
  }
}

export function accept(body: object): Answer {
  return { status: 200, body };
}

/**
 * Without a detail the body is an empty object.
 */
export function refuse(status: number, detail?: string): Answer {
  return { status, body: detail ? { detail } : {} };
}
