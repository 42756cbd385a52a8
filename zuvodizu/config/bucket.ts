import { type Reader, toText } from '../crypto/bytes';
import { Content } from './content';
import type { Writer } from './writer';

const MAX_HOLDERS = 3;
const LOST_AFTER_SECONDS = 3600;
const MAX_RETRIES = 3;

interface MergeResult {
  /** Whether the message said anything new. */
  isNew: boolean;
  /** Holders that lost their place to the message. */
  replaced: string[];
}

/** A part of an object's records, and how it stands with the swarm. */
export class Bucket {
  /** Hashes of the stored messages that the content rests on, newest first. */
  holders: string[] = [];
  needsPush = false;
  /** Whether a stored message about it was ever merged. */
  hasMet = false;
  /** Whether anything of it may be on the swarm: it merged, or it was pushed, confirmed or not. */
  isShared = false;
  /** Tells a push whether the content changed since. */
  version = 0;
  /** When our push was confirmed under the first holder, until a merge brings that back; then 0. */
  private unseenSince = 0;
  private retries = 0;

  constructor(public content: Content) {}

  static read(reader: Reader): Bucket {
    const bucket = new Bucket(Content.read(reader));
    for (let left = reader.int(); left > 0; left--) {
      bucket.holders.push(toText(reader.blob()));
    }
    const state = reader.byte();
    if (state > 7) throw new Error('malformed data: unknown state');
    bucket.needsPush = (state & 1) === 1;
    bucket.hasMet = (state & 2) === 2;
    bucket.isShared = (state & 4) === 4;
    bucket.unseenSince = reader.int();
    bucket.retries = reader.int();
    return bucket;
  }

  write(writer: Writer): void {
    writer.bytes(this.content.pack()).list(this.holders, hash => writer.blob(hash));
    writer.byte((this.needsPush ? 1 : 0) + (this.hasMet ? 2 : 0) + (this.isShared ? 4 : 0));
    writer.int(this.unseenSince).int(this.retries);
  }

  markChanged(): void {
    this.version++;
    this.needsPush = true;
    this.unseenSince = 0;
    this.retries = 0;
  }

  /**
   * State that no other device has seen yet must not overwrite theirs: first the bucket becomes
   * what is stored, then `addLacking` gives back the records that are missing there.
   */
  giveWay(): void {
    this.content = Content.empty();
    this.needsPush = false;
  }

  addLacking(own: Content): void {
    const joined = this.content.join(own.lackingIn(this.content));
    if (joined !== this.content) {
      this.content = joined;
      this.markChanged();
    }
  }

  capTraces(limit: number): void {
    if (this.content.capTraces(limit)) {
      this.markChanged();
    }
  }

  /**
   * Merges what a stored message says about this bucket. `settles` is false for a message that
   * not every device can read.
   */
  merge(said: Content, hash: string, settles: boolean): MergeResult {
    const joined = this.content.join(said);
    const isNew = joined !== this.content;
    const others = this.holders.filter(holder => holder !== hash);
    this.hasMet = true;
    this.isShared = true;
    if (isNew) {
      this.content = joined;
      this.markChanged();
    }
    if (!settles || !joined.equals(said)) {
      this.holders = isNew ? [hash, ...others] : this.holders;
      return { isNew, replaced: [] };
    }
    if (this.unseenSince > 0 && hash !== this.holders[0]) {
      // An old message, maybe: no proof that ours is stored. But it may also be the only copy.
      const [ours, ...older] = this.holders.filter(holder => holder !== hash);
      this.holders = [ours, hash, ...older].slice(0, MAX_HOLDERS);
      return { isNew, replaced: [] };
    }
    // What says nothing new may be an old message, too, so it takes nobody's place.
    this.holders = isNew ? [hash] : [hash, ...others].slice(0, MAX_HOLDERS);
    this.needsPush = false;
    this.unseenSince = 0;
    this.retries = 0;
    return { isNew, replaced: isNew ? others : [] };
  }

  /** A push of `version` was stored under `hash` and replaces the holders that it had then. */
  confirm(version: number, replaced: readonly string[], hash: string, now: number): void {
    this.holders = [hash, ...this.holders.filter(old => old !== hash && !replaced.includes(old))];
    if (this.version === version && this.needsPush) {
      this.needsPush = false;
      this.unseenSince = now;
    }
  }

  /** No merge has brought back what we pushed: a node may have lost it. */
  isLost(now: number): boolean {
    return (
      this.unseenSince > 0 &&
      now - this.unseenSince > LOST_AFTER_SECONDS &&
      this.retries < MAX_RETRIES
    );
  }

  /** The same content gets the same hash again, so no holder may be replaced by it. */
  pushAgain(isRetry: boolean): void {
    this.holders = [];
    this.needsPush = true;
    this.unseenSince = 0;
    this.retries = isRetry ? this.retries + 1 : 0;
  }

  /** Equal texts mean that a dump would say the same. */
  describeState(): string {
    const { content: _, ...state } = this;
    return JSON.stringify(state);
  }

  split(isUpper: (key: string) => boolean): [Bucket, Bucket] {
    return [
      this.withContent(this.content.filter(key => !isUpper(key))),
      this.withContent(this.content.filter(isUpper)),
    ];
  }

  private withContent(content: Content): Bucket {
    return Object.assign(new Bucket(content), { ...this, content });
  }
}
