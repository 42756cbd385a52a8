import { type Reader, toText } from '../crypto/bytes';
import type { ConfigConfirm } from '../types';
import type { Bucket } from './bucket';
import type { Buckets, Range } from './buckets';
import type { Writer } from './writer';

const MAX_REPLACED = 100;
const MAX_PENDING = 16;
const MAX_HASH_LENGTH = 200;

interface PendingPush {
  replaced: string[];
  buckets: { range: Range; version: number; holders: string[] }[];
}

/**
 * Stores which uploads of the configuration are not confirmed yet, and which older configuration messages still
 * have to be deleted from the swarm.
 */
export class Pushes {
  private seqno = 0;
  /** Hashes of replaced messages that still have to be deleted. */
  private replaced: string[] = [];
  private readonly pending = new Map<number, PendingPush>();

  constructor(private readonly buckets: Buckets) {}

  begin(pushed: readonly Bucket[]): { seqno: number; hashes: string[] } {
    const resting = holdersOf(this.buckets.all.filter(bucket => !pushed.includes(bucket)));
    const all = new Set([...this.replaced, ...holdersOf(pushed)]);
    const replaced = [...all].filter(hash => !resting.has(hash));
    this.seqno++;
    this.pending.delete(this.seqno - MAX_PENDING);
    this.pending.set(this.seqno, {
      replaced,
      buckets: pushed.map(bucket => ({
        range: this.buckets.rangeOf(bucket),
        version: bucket.version,
        holders: bucket.holders,
      })),
    });
    return { seqno: this.seqno, hashes: replaced };
  }

  /**
   * Call this when the swarm has stored an upload (a push). Returns false if the push is unknown, for example
   * because it was made before a restart.
   */
  confirm({ seqno, hashes }: ConfigConfirm, now: number): boolean {
    const push = this.pending.get(seqno);
    if (!push) return false;
    this.pending.delete(seqno);
    this.replaced = this.replaced.filter(hash => !push.replaced.includes(hash));
    push.buckets.slice(0, hashes.length).forEach(({ range, version, holders }, i) => {
      for (const bucket of this.buckets.within(range)) {
        bucket.confirm(version, holders, hashes[i], now);
      }
    });
    return true;
  }

  noteReplaced(hash: string, replaced: readonly string[]): void {
    const all = new Set([...this.replaced, ...replaced]);
    all.delete(hash);
    this.replaced = [...all].slice(-MAX_REPLACED);
  }

  forgetReplaced(): void {
    this.replaced = [];
  }

  read(reader: Reader): void {
    this.seqno = reader.int();
    for (let left = reader.int(); left > 0; left--) {
      this.replaced.push(toText(reader.blob()));
    }
  }

  write(writer: Writer): void {
    writer.int(this.seqno).list(this.replaced, hash => writer.blob(hash));
  }
}

export function holdersOf(buckets: readonly Bucket[]): Set<string> {
  return new Set(buckets.flatMap(bucket => bucket.holders));
}

/**
 * Checks a hash that a node has returned. A very long one must not be stored, because all later requests
 * would contain it.
 */
export function isHash(hash: unknown): boolean {
  return typeof hash === 'string' && hash !== '' && hash.length <= MAX_HASH_LENGTH;
}
