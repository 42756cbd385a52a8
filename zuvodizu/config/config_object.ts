/**
 * A set of records that several devices can change and that is stored on a swarm. The records are divided
 * into buckets. Each message contains one whole bucket, so messages can be merged in any order.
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
import { type ConfigRecord, exists, type Field } from './record';
import { Writer } from './writer';

const MAX_BUCKETS_IN_PUSH = 4;
const MAX_MESSAGE_BYTES = 56_000;
const DAY_SECONDS = 86_400;
/**
 * The date of records that are restored from the application's database. It is older than any real date, so
 * that any change by another device wins.
 */
const EARLIEST = 1;
const LONG_GAP_DAYS = 25;
const DEFAULT_LIMITS = { bucketBytes: 16_000, traces: 100 };

/** The functions and values that differ between the configuration objects of accounts and groups. */
export interface ConfigOwner {
  namespace: number;
  /**
   * The account's seed, or the group's public key. Together with a record's key, it decides to which bucket
   * the record belongs.
   */
  bucketSecret: Uint8Array;
  /** Encrypts the content of a message. For a group's object, signs it first. */
  seal(content: Uint8Array): Uint8Array;
  /** Decrypts a message. Returns null if it is not ours or no known key decrypts it. */
  open(message: Uint8Array): Opened | null;
  /** Returns false if this device may not upload changes. In a group, only admins may. */
  mayPush(): boolean;
  /**
   * Returns true if the application also stores this field in its own database. Values that it saves from
   * there may be outdated. Field 0 stands for the whole record.
   */
  isMirrored(key: string, field: number): boolean;
  /**
   * Returns true if the user has decided about this field of the record. A new device keeps only such fields in
   * its first merge if the swarm has the record, too. The others may be defaults that the application has
   * written by itself. Field 0 stands for the deletion of the record.
   */
  isDecision?(field: Field, record: ConfigRecord): boolean;
  /**
   * Called when a merge has deleted a record. `old` is the record before the merge, and `trace` what is left of
   * it. If this returns fields, the record is added again with only these.
   */
  keepFromDeleted?(old: ConfigRecord, trace: ConfigRecord): Edit[];
  /**
   * Called after more than 25 days without a poll, when the swarm may have deleted everything. A group then
   * has to store its encryption keys again, too.
   */
  onLongGap?(): void;
  /** Returns the current time in milliseconds. */
  now(): number;
  /** Tests use smaller limits, so that rare cases happen often. */
  limits?: typeof DEFAULT_LIMITS;
}

export interface Opened {
  content: Uint8Array;
  /**
   * False if new members of a group can't decrypt the message, because it was encrypted with an older key.
   * Each bucket needs at least one message that everybody can decrypt.
   */
  isReadableByAll: boolean;
}

/** The decrypted content of a stored message. */
interface DecodedMessage {
  hash: string;
  isReadableByAll: boolean;
  range: Range;
  received: Content;
}

export class ConfigObject {
  private readonly buckets: Buckets;
  private readonly pushes: Pushes;
  private readonly mirror: Mirror;
  private lastPollDay = 0;
  private readonly limits: typeof DEFAULT_LIMITS;
  private isChanged = true;

  /** `dump` is a result of `toDump`, or null for a new object. Throws if the dump is invalid. */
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

  /** Returns the record, even if it was deleted. It then only contains what other devices have changed since. */
  getEvenDeleted(key: string): ConfigRecord {
    return this.buckets.of(key).content.get(key);
  }

  /** Returns all records that are not deleted, sorted by key. */
  entries(): [string, ConfigRecord][] {
    return this.buckets.all
      .flatMap(bucket => [...bucket.content.entries()].filter(([, record]) => exists(record)))
      .sort(([a], [b]) => compareKeys(a, b));
  }

  /** Returns the keys of the deleted records whose deletion is still stored. */
  traces(): string[] {
    return this.buckets.all
      .flatMap(bucket => [...bucket.content.entries()].filter(([, record]) => !exists(record)))
      .map(([key]) => key);
  }

  /** Returns when the record was last deleted, or 0 if that never happened or is not stored any more. */
  deletedAt(key: string): number {
    const { content } = this.buckets.of(key);
    return content.has(key) ? content.get(key).gone : 0;
  }

  /** Returns true if the record was deleted and the deletion is still stored. */
  hasTrace(key: string): boolean {
    const { content } = this.buckets.of(key);
    return content.has(key) && !exists(content.get(key));
  }

  /**
   * Changes a record, or creates it if it doesn't exist. Does nothing if the record already has these values.
   */
  save(key: string, edits: readonly Edit[], now = this.nowSeconds()): void {
    const { content } = this.buckets.of(key);
    const old = content.get(key);
    if (!exists(old) && this.mirror.wasJustDeleted(key, now)) return;
    const record = editRecord(old, this.mirror.withoutLagging(key, edits), now);
    if (record === old) return;
    if (content.packedSize + content.growthBy(key, record) > MAX_MESSAGE_BYTES) {
      throw new Error('the record is too large for its bucket');
    }
    this.change(key, record);
  }

  /**
   * Adds a record from the application's database, unless this object knows that the record exists or was
   * deleted. Gives it the earliest date, so that any change by another device wins.
   */
  restore(key: string, edits: readonly Edit[]): void {
    const { content } = this.buckets.of(key);
    if (!content.has(key) && content.floor === 0) {
      this.save(key, edits, EARLIEST);
    }
  }

  /**
   * Deletes the record if it exists. Deleting a missing record could undo a new addition by another device. For
   * `keptField`, see `eraseRecord`.
   */
  erase(key: string, now = this.nowSeconds(), keptField?: number): void {
    const old = this.buckets.of(key).content.get(key);
    this.mirror.forget(key);
    if (exists(old)) {
      this.change(key, eraseRecord(old, now, keptField));
    }
  }

  /**
   * Merges messages from the swarm, and ignores invalid ones. Returns the hashes of the messages that changed
   * the object. Returns none until `hasMerged` is true, because callers take any hash as a sign that the
   * configuration is complete.
   */
  merge(messages: readonly ConfigMessage[]): string[] {
    const decoded = messages
      .filter(({ hash }) => isHash(hash))
      .flatMap(message => this.decodeMessage(message) ?? []);
    for (const { range } of decoded) {
      this.buckets.splitTo(range.bits);
    }
    const changing = this.mergeDecoded(decoded);
    if (this.buckets.splitLarge(this.limits.bucketBytes)) {
      // Some buckets were split. Merge the messages again: if one of them contains all records of a new
      // bucket, the bucket need not be uploaded.
      this.mergeDecoded(decoded);
    }
    return this.hasMerged() ? [...changing] : [];
  }

  /**
   * Returns true if the stored messages of every bucket have been merged. Until then, records may be missing
   * here, for example because the last dump was lost.
   */
  hasMerged(): boolean {
    return this.buckets.all.every(bucket => bucket.hasMerged);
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

  /**
   * Returns messages with changed records to upload. Each call returns only a few, so call it again while
   * `needsPush` returns true.
   */
  push(): ConfigPush {
    const needing = this.needsPush() ? this.buckets.all.filter(bucket => bucket.needsPush) : [];
    const pushed = needing.slice(0, MAX_BUCKETS_IN_PUSH);
    // The dump says whether a bucket may be on the swarm. Only the first push of a bucket changes that, so
    // retries while we are offline cause no further dumps.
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

  /**
   * Returns the hashes of the messages whose expiry has to be extended. Call it after every poll that was
   * answered.
   */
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

  /** Makes the next pushes upload everything again. Call it if the swarm has lost or deleted the messages. */
  pushAllAgain(): void {
    this.pushAgain(
      this.buckets.all.filter(bucket => bucket.isShared),
      false,
    );
  }

  /**
   * Makes the next pushes upload everything with the new encryption key. Call it if some devices only have
   * the new key.
   */
  pushAllUnderNewKey(): void {
    this.buckets.all.forEach(bucket => void bucket.markChanged());
    this.isChanged = true;
  }

  /** True if there are changes that no dump contains. Always true for a new object. */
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

  private decodeMessage({ data, hash }: ConfigMessage): DecodedMessage | null {
    try {
      const opened = this.owner.open(data);
      if (!opened) return null;
      const reader = new Reader(opened.content);
      const range = readRange(reader);
      const received = Content.read(reader);
      reader.end();
      return { hash, isReadableByAll: opened.isReadableByAll, range, received };
    } catch {
      return null;
    }
  }

  /** Merges the messages into this object. Returns the hashes of those that have changed something. */
  private mergeDecoded(decoded: readonly DecodedMessage[]): Set<string> {
    const byBucket = new Map<Bucket, DecodedMessage[]>();
    for (const message of decoded) {
      for (const bucket of this.buckets.within(message.range)) {
        byBucket.set(bucket, [...(byBucket.get(bucket) ?? []), message]);
      }
    }
    return new Set([...byBucket].flatMap(([bucket, about]) => this.mergeInto(bucket, about)));
  }

  private mergeInto(bucket: Bucket, decoded: readonly DecodedMessage[]): string[] {
    const stateBefore = bucket.describeState();
    const before = bucket.content;
    const isNewHere = !bucket.isShared;
    if (isNewHere) {
      bucket.emptyBeforeFirstMerge();
    }
    const changing: string[] = [];
    for (const { hash, isReadableByAll, range, received } of decoded) {
      const part = this.buckets.part(received, range, bucket);
      const { isNew, replaced } = bucket.merge(part, hash, isReadableByAll);
      this.pushes.noteReplaced(hash, replaced);
      if (isNew) {
        changing.push(hash);
      }
    }
    if (isNewHere) {
      bucket.addOwn(before.pickForFirstMerge(bucket.content, this.isDecision));
    }
    this.keepFromDeleted(bucket, before);
    bucket.capTraces(this.limits.traces);
    if (bucket.content !== before) {
      this.mirror.noteMerge(before, bucket.content, this.nowSeconds());
    }
    this.isChanged ||= stateBefore !== bucket.describeState();
    return changing;
  }

  /** Leaves out restored values, because other devices may have removed them since. */
  private readonly isDecision = (field: Field, record: ConfigRecord): boolean =>
    field.date > EARLIEST && !!this.owner.isDecision?.(field, record);

  private keepFromDeleted(bucket: Bucket, before: Content): void {
    const { content } = bucket;
    if (!this.owner.keepFromDeleted || content === before) return;
    for (const [key, old] of before.entries()) {
      const trace = content.get(key);
      if (!exists(old) || exists(trace) || !content.has(key)) continue;
      const edits = this.owner.keepFromDeleted(old, trace);
      if (edits.length === 0) continue;
      content.set(key, editRecord(trace, edits, this.nowSeconds()));
      bucket.markChanged();
    }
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

  /** Makes the next push contain the buckets again, even if they have not changed. */
  private pushAgain(buckets: readonly Bucket[], isRetry: boolean): void {
    if (buckets.length > 0 && this.owner.mayPush()) {
      buckets.forEach(bucket => void bucket.pushAgain(isRetry));
      // Don't delete the old messages. That of an unchanged bucket has the same hash as the new one.
      this.pushes.forgetReplaced();
      this.isChanged = true;
    }
  }

  private nowSeconds(): number {
    return Math.floor(this.owner.now() / 1000);
  }
}
