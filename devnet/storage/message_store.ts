/** Stores the messages of all swarms, and the group members whose access was revoked. */
import { createHash } from 'node:crypto';
import type { Database, Statement } from 'better-sqlite3';

/**
 * Times are in milliseconds. Rows come from `select *`, so at runtime they also carry `position`
 * and `owner`, which this type leaves out.
 */
export interface StoredMessage {
  hash: string;
  namespace: number;
  data: string;
  storedAt: number;
  expiresAt: number;
}

/**
 * `autoincrement` never reuses a position, so newer messages sort last even after deletions. The
 * unique pair of owner and hash is what makes `add` detect a repeated message.
 */
const SCHEMA = `
  create table if not exists messages (
    position integer primary key autoincrement,
    owner text not null,
    namespace integer not null,
    hash text not null,
    data text not null,
    storedAt integer not null,
    expiresAt integer not null,
    unique (owner, hash)
  );
  create index if not exists messages_in_order on messages (owner, namespace, position);
  create index if not exists messages_by_expiry on messages (expiresAt);
  create table if not exists revocations (
    owner text not null, token text not null, primary key (owner, token)
  ) without rowid;
`;

export class MessageStore {
  /**
   * Prepared statements by their SQL text. Pass values as parameters, not inside the SQL, or each
   * value would add an entry.
   */
  private readonly statements = new Map<string, Statement>();

  constructor(private readonly database: Database) {
    database.exec(SCHEMA);
  }

  /**
   * A message is gone at the very millisecond it expires. The reading methods do not check expiry
   * themselves, so this must run before them, as `runRequest` does.
   */
  forgetExpired(now: number): void {
    this.run('delete from messages where expiresAt <= ?', now);
  }

  /**
   * Stores a message and returns its hash. If the namespace contains the same data already, only extends its
   * expiry.
   */
  add(owner: string, message: Omit<StoredMessage, 'hash'>): string {
    const { namespace, data, storedAt, expiresAt } = message;
    // The time is not hashed, so the same data in the same namespace gets the same hash again. A
    // SHA-256 digest takes 44 base64 characters, and cutting the single `=` leaves 43.
    const hash = createHash('sha256')
      .update(`${owner} ${namespace} ${data}`)
      .digest('base64')
      .slice(0, -1);
    // A stored expiry of 5000 survives a repeat with 3000. The position and `storedAt` stay too,
    // so a repeat does not show up as a new message after a reader's last hash.
    this.run(
      `insert into messages (owner, namespace, hash, data, storedAt, expiresAt)
       values (?, ?, ?, ?, ?, ?)
       on conflict do update set expiresAt = max(expiresAt, excluded.expiresAt)`,
      ...[owner, namespace, hash, data, storedAt, expiresAt],
    );
    return hash;
  }

  /**
   * Returns the messages after the one with `lastHash`, the oldest first. If there is no such message,
   * returns all.
   */
  listAfter(owner: string, namespace: number, lastHash: string): Iterable<StoredMessage> {
    // Positions start at 1, so the fallback 0 selects everything. Rows are read lazily, and
    // better-sqlite3 refuses writes on the connection until the loop ends or breaks.
    return this.prepare(
      `select * from messages where owner = @owner and namespace = @namespace and position > ifnull(
         (select position from messages where owner = @owner and namespace = @namespace and hash = @lastHash), 0
       ) order by position`,
    ).iterate({ owner, namespace, lastHash }) as Iterable<StoredMessage>;
  }

  find(owner: string, hashes: string[]): StoredMessage[] {
    const one = this.prepare('select * from messages where owner = ? and hash = ?');
    // Results follow the order of the request, without duplicates. An unknown hash yields an empty
    // array, which `flatMap` drops.
    return [...new Set(hashes)].flatMap(hash => (one.get(owner, hash) as StoredMessage) ?? []);
  }

  /**
   * The bound value is compared with both the row's namespace and the word 'all': 0 matches only
   * rows of namespace 0, 'all' matches every row of the owner.
   */
  findAll(owner: string, namespace: number | 'all'): StoredMessage[] {
    return this.prepare(
      "select * from messages where owner = ? and ? in (namespace, 'all') order by position",
    ).all(owner, namespace) as StoredMessage[];
  }

  delete(owner: string, hashes: string[]): void {
    for (const hash of hashes)
      this.run('delete from messages where owner = ? and hash = ?', owner, hash);
  }

  /**
   * Overwrites without comparing, so the caller must first decide whether the change is allowed.
   */
  setExpiry(owner: string, hash: string, expiresAt: number): void {
    this.run(
      'update messages set expiresAt = ? where owner = ? and hash = ?',
      expiresAt,
      owner,
      hash,
    );
  }

  /**
   * Revoking a token twice is harmless, because the primary key makes the second insert a no-op.
   */
  revoke(owner: string, tokens: string[]): void {
    for (const token of tokens)
      this.run('insert or ignore into revocations values (?, ?)', owner, token);
  }

  restore(owner: string, tokens: string[]): void {
    for (const token of tokens)
      this.run('delete from revocations where owner = ? and token = ?', owner, token);
  }

  isRevoked(owner: string, token: string): boolean {
    return Boolean(
      this.prepare('select 1 from revocations where owner = ? and token = ?').get(owner, token),
    );
  }

  private run(sql: string, ...values: unknown[]): void {
    this.prepare(sql).run(...values);
  }

  private prepare(sql: string): Statement {
    let statement = this.statements.get(sql);
    if (!statement) {
      statement = this.database.prepare(sql);
      this.statements.set(sql, statement);
    }
    return statement;
  }
}
