/**
 * One set of records that several devices change and a swarm keeps. Each stored message states
 * one bucket of it completely, so whatever arrives is merged at once, in any order.
 */
import { copyBytes, Reader } from '../crypto/bytes';
import type { ConfigConfirm, ConfigMessage, ConfigPush } from '../types';
import type { Bucket } from './bucket';
import { Buckets, type Range, readRange } from './buckets';
import { Content } from './content';
import { type Edit, editRecord, eraseRecord } from './edit';
import { compareKeys } from './key';
import { Mirror } from './mirror';
import { holdersOf, isHash, Pushes } from './pushes';
import { type ConfigRecord, exists } from './record';
import { Writer } from './writer';

const MAX_BUCKETS_IN_PUSH = 4;
const MAX_MESSAGE_BYTES = 56_000;
const DAY_SECONDS = 86_400;
/** Before any date that a clock gives. */
const EARLIEST = 1;
const LONG_GAP_DAYS = 25;
const DEFAULT_LIMITS = { bucketBytes: 16_000, traces: 100 };

/** What differs between the objects of an account and those of a group. */
export interface ConfigOwner {
  namespace: number;
  /** Spreads the records over the buckets: the account's seed, or the group's public key. */
  bucketSecret: Uint8Array;
  /** Encrypts the content of one message; a group signs it first. */
  seal(content: Uint8Array): Uint8Array;
  /** Null for a message that is not ours or that no known key opens. */
  open(message: Uint8Array): Opened | null;
  /** False for a group's member who is no admin: nothing needs a push then. */
  mayPush(): boolean;
  /** Fields that the application saves from its database; field 0 stands for whole records. */
  isMirrored(key: string, field: number): boolean;
  /** More than 25 days passed between two polls: keys have to travel again too. */
  onLongGap?(): void;
  /** Milliseconds. */
  now(): number;
  /** Smaller ones make rare cases frequent in tests. */
  limits?: typeof DEFAULT_LIMITS;
}

export interface Opened {
  content: Uint8Array;
  /** Whether every device can read the message. A bucket may not rest on others alone. */
  settles: boolean;
}

/** What a stored message says about one bucket. */
interface Statement {
  hash: string;
  settles: boolean;
  range: Range;
  said: Content;
}

export class ConfigObject {
  private readonly buckets: Buckets;
  private readonly pushes: Pushes;
  private readonly mirror: Mirror;
  private lastPollDay = 0;
  private readonly limits: typeof DEFAULT_LIMITS;
  private isChanged = true;

  /** `dump` is what `toDump` returned, or null for a new object. Throws when it is unreadable. */
  constructor(
    private readonly owner: ConfigOwner,
    dump: Uint8Array | null,
  ) {
    this.limits = owner.limits ?? DEFAULT_LIMITS;
    this.buckets = new Buckets(owner.bucketSecret);
    this.pushes = new Pushes(this.buckets);
    this.mirror = new Mirror(
      (key, field) => owner.isMirrored(key, field),
      () => {
        this.isChanged = true;
      },
    );
    if (dump) {
      this.readDump(new Reader(copyBytes(dump)));
      this.isChanged = false;
    }
  }

  get(key: string): ConfigRecord | null {
    const record = this.buckets.of(key).content.get(key);
    return exists(record) ? record : null;
  }

  /** In key order. */
  entries(): [string, ConfigRecord][] {
    return this.buckets.all
      .flatMap(bucket => [...bucket.content.entries()].filter(([, record]) => exists(record)))
      .sort(([a], [b]) => compareKeys(a, b));
  }

  /** When the record was last deleted. Returns 0 if it never was, or if its trace is gone. */
  deletedAt(key: string): number {
    const { content } = this.buckets.of(key);
    return content.has(key) ? content.get(key).gone : 0;
  }

  /** Whether the record was deleted and its trace is still kept. */
  hasTrace(key: string): boolean {
    const { content } = this.buckets.of(key);
    return content.has(key) && !exists(content.get(key));
  }

  /** Creates the record if it doesn't exist. Giving what is stored already changes nothing. */
  save(key: string, edits: readonly Edit[], now = this.nowSeconds()): void {
    const { content } = this.buckets.of(key);
    const old = content.get(key);
    if (!exists(old) && this.mirror.wasJustDeleted(key, now)) return;
    const record = editRecord(old, this.mirror.withoutLagging(key, edits), now);
    if (record === old) return;
    if (content.packedSize + content.growthBy(key, record) > MAX_MESSAGE_BYTES) {
      throw new Error('no room for another record');
    }
    this.change(key, record);
  }

  /**
   * For a record of which nothing is known here, from a database that may be old: whatever another
   * device says of it wins, also that it was deleted.
   */
  restore(key: string, edits: readonly Edit[]): void {
    const { content } = this.buckets.of(key);
    if (!content.has(key) && content.floor === 0) {
      this.save(key, edits, EARLIEST);
    }
  }

  /** Deleting what doesn't exist changes nothing: it would undo another device's new addition. */
  erase(key: string): void {
    const old = this.buckets.of(key).content.get(key);
    this.mirror.forget(key);
    if (exists(old)) {
      this.change(key, eraseRecord(old, this.nowSeconds()));
    }
  }

  /**
   * Returns the hashes of the messages that changed the object, but none until every bucket has
   * met a message: callers conclude from them how far the stored state is known. Bad messages
   * are left out.
   */
  merge(messages: readonly ConfigMessage[]): string[] {
    const statements = messages
      .filter(({ hash }) => isHash(hash))
      .flatMap(message => this.understand(message) ?? []);
    for (const { range } of statements) {
      this.buckets.splitTo(range.bits);
    }
    const changing = this.mergeStatements(statements);
    if (this.buckets.splitLarge(this.limits.bucketBytes)) {
      // Nothing is new any more, but a message may say all about one of the smaller buckets.
      this.mergeStatements(statements);
    }
    return this.hasMerged() ? [...changing] : [];
  }

  /**
   * Whether it has read what is stored of every bucket. Until then, what it lacks may well exist: its
   * last dump may have been lost.
   */
  hasMerged(): boolean {
    return this.buckets.all.every(bucket => bucket.hasMet);
  }

  needsPush(): boolean {
    if (!this.owner.mayPush() || this.buckets.all.every(bucket => bucket.content.isEmpty)) {
      return false;
    }
    const now = this.nowSeconds();
    this.pushAgain(
      this.buckets.all.filter(bucket => bucket.isLost(now)),
      true,
    );
    return this.buckets.all.some(bucket => bucket.needsPush);
  }

  /** A few buckets at a time; `needsPush` tells whether more are waiting. */
  push(): ConfigPush {
    const needing = this.needsPush() ? this.buckets.all.filter(bucket => bucket.needsPush) : [];
    const pushed = needing.slice(0, MAX_BUCKETS_IN_PUSH);
    // Offline, pushes are tried every few seconds: their number alone is not worth a dump.
    this.isChanged ||= pushed.some(bucket => !bucket.isShared);
    return {
      ...this.pushes.begin(pushed),
      data: pushed.map(bucket => this.sealBucket(bucket)),
      namespace: this.owner.namespace,
    };
  }

  confirmPushed(confirm: ConfigConfirm): void {
    if (confirm.hashes.every(isHash)) {
      this.isChanged = this.pushes.confirm(confirm, this.nowSeconds()) || this.isChanged;
    }
  }

  /** What the swarm must not let expire. To be asked at every poll. */
  activeHashes(): string[] {
    const today = Math.floor(this.nowSeconds() / DAY_SECONDS);
    if (today !== this.lastPollDay) {
      if (this.lastPollDay > 0 && today - this.lastPollDay > LONG_GAP_DAYS) {
        this.pushAllAgain();
        this.owner.onLongGap?.();
      }
      this.lastPollDay = today;
      this.isChanged = true;
    }
    return [...holdersOf(this.buckets.all)];
  }

  /** For when the swarm has lost or deleted the messages stored so far. */
  pushAllAgain(): void {
    this.pushAgain(
      this.buckets.all.filter(bucket => bucket.isShared),
      false,
    );
  }

  /** The messages stored so far cannot be read by everyone any more. */
  pushAllUnderNewKey(): void {
    this.buckets.all.forEach(bucket => void bucket.markChanged());
    this.isChanged = true;
  }

  /** True from the start for an object that was not built from a dump. */
  get needsDump(): boolean {
    return this.isChanged;
  }

  markDumped(): void {
    this.isChanged = false;
  }

  toDump(): Uint8Array {
    const writer = new Writer(4096).int(this.lastPollDay);
    this.pushes.write(writer);
    this.buckets.write(writer);
    this.mirror.write(writer, this.nowSeconds());
    return writer.finish();
  }

  private readDump(reader: Reader): void {
    this.lastPollDay = reader.int();
    this.pushes.read(reader);
    this.buckets.read(reader);
    this.mirror.read(reader);
    reader.end();
  }

  private understand({ data, hash }: ConfigMessage): Statement | null {
    try {
      const opened = this.owner.open(data);
      if (!opened) return null;
      const reader = new Reader(opened.content);
      const range = readRange(reader);
      const said = Content.read(reader);
      reader.end();
      return { hash, settles: opened.settles, range, said };
    } catch {
      return null;
    }
  }

  /** Returns the hashes of the statements that said anything new. */
  private mergeStatements(statements: readonly Statement[]): Set<string> {
    const byBucket = new Map<Bucket, Statement[]>();
    for (const statement of statements) {
      for (const bucket of this.buckets.within(statement.range)) {
        byBucket.set(bucket, [...(byBucket.get(bucket) ?? []), statement]);
      }
    }
    return new Set([...byBucket].flatMap(([bucket, about]) => this.mergeInto(bucket, about)));
  }

  private mergeInto(bucket: Bucket, statements: readonly Statement[]): string[] {
    const stateBefore = bucket.describeState();
    const before = bucket.content;
    const isNewHere = !bucket.isShared;
    if (isNewHere) {
      bucket.giveWay();
    }
    const changing: string[] = [];
    for (const { hash, settles, range, said } of statements) {
      const part = this.buckets.part(said, range, bucket);
      const { isNew, replaced } = bucket.merge(part, hash, settles);
      this.pushes.noteReplaced(hash, replaced);
      if (isNew) {
        changing.push(hash);
      }
    }
    if (isNewHere) {
      bucket.addLacking(before);
    }
    bucket.capTraces(this.limits.traces);
    if (bucket.content !== before) {
      this.mirror.noteMerge(before, bucket.content, this.nowSeconds());
    }
    this.isChanged ||= stateBefore !== bucket.describeState();
    return changing;
  }

  private change(key: string, record: ConfigRecord): void {
    const bucket = this.buckets.of(key);
    bucket.content.set(key, record);
    bucket.markChanged();
    bucket.capTraces(this.limits.traces);
    this.buckets.splitLarge(this.limits.bucketBytes);
    this.isChanged = true;
  }

  private sealBucket(bucket: Bucket): Uint8Array {
    bucket.isShared = true;
    const { bits, index } = this.buckets.rangeOf(bucket);
    const content = bucket.content.pack();
    return this.owner.seal(
      new Writer(content.length + 2).byte(bits).byte(index).bytes(content).finish(),
    );
  }

  /** The same content gets the same hash again, which must not be deleted as replaced. */
  private pushAgain(buckets: readonly Bucket[], isRetry: boolean): void {
    if (buckets.length > 0 && this.owner.mayPush()) {
      buckets.forEach(bucket => void bucket.pushAgain(isRetry));
      this.pushes.forgetReplaced();
      this.isChanged = true;
    }
  }

  private nowSeconds(): number {
    return Math.floor(this.owner.now() / 1000);
  }
}
