import { type Reader, toText } from '../crypto/bytes';
import { Content } from './content';
import type { Writer } from './writer';

const MAX_HOLDERS = 3;
const LOST_AFTER_SECONDS = 3600;
const MAX_RETRIES = 3;

interface MergeResult {
  /** True if merging the message has changed the records of the bucket. */
  isNew: boolean;
  /** The hashes of the stored messages that the merged message replaces. */
  replaced: string[];
}

/**
 * Some of an object's records, which are uploaded together in one message. Also stores the hashes of the
 * messages on the swarm that contain them.
 */
export class Bucket {
  /** Hashes of the stored messages that contain the bucket's records, newest first. */
  holders: string[] = [];
  needsPush = false;
  /** True once a message with records of this bucket was merged from the swarm. */
  hasMerged = false;
  /**
   * True if the swarm may have a message with records of this bucket: one was merged, or a push has begun.
   */
  isShared = false;
  /** Increases with each change, so that `confirm` notices changes that were made during the push. */
  version = 0;
  /** When our last push was confirmed. 0 as soon as a poll has returned the pushed message. */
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
    bucket.hasMerged = (state & 2) === 2;
    bucket.isShared = (state & 4) === 4;
    bucket.unseenSince = reader.int();
    bucket.retries = reader.int();
    return bucket;
  }

  write(writer: Writer): void {
    writer.bytes(this.content.pack()).list(this.holders, hash => writer.blob(hash));
    writer.byte((this.needsPush ? 1 : 0) + (this.hasMerged ? 2 : 0) + (this.isShared ? 4 : 0));
    writer.int(this.unseenSince).int(this.retries);
  }

  markChanged(): void {
    this.version++;
    this.needsPush = true;
    this.unseenSince = 0;
    this.retries = 0;
  }

  /**
   * Empties the bucket before its first merge, so that our records do not overwrite those of other devices.
   * Afterwards, `addOwn` adds those of our records and changes that the swarm lacks.
   */
  emptyBeforeFirstMerge(): void {
    this.content = Content.empty();
    this.needsPush = false;
  }

  addOwn(own: Content): void {
    const joined = this.content.join(own);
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

  /** Merges the records that a stored message contains for this bucket. */
  merge(received: Content, hash: string, isReadableByAll: boolean): MergeResult {
    const joined = this.content.join(received);
    const isNew = joined !== this.content;
    const others = this.holders.filter(holder => holder !== hash);
    this.hasMerged = true;
    this.isShared = true;
    if (isNew) {
      this.content = joined;
      this.markChanged();
    }
    if (!isReadableByAll || !joined.equals(received)) {
      this.holders = isNew ? [hash, ...others] : this.holders;
      return { isNew, replaced: [] };
    }
    if (this.unseenSince > 0 && hash !== this.holders[0]) {
      // This may be an old message, so it does not prove that the swarm has stored our last push. But keep
      // its hash, because it may be the only copy.
      const [ours, ...older] = this.holders.filter(holder => holder !== hash);
      this.holders = [ours, hash, ...older].slice(0, MAX_HOLDERS);
      return { isNew, replaced: [] };
    }
    // If the message contains nothing new, it may be an old one. So keep the hashes of the other messages,
    // too.
    this.holders = isNew ? [hash] : [hash, ...others].slice(0, MAX_HOLDERS);
    this.needsPush = false;
    this.unseenSince = 0;
    this.retries = 0;
    return { isNew, replaced: isNew ? others : [] };
  }

  /**
   * Call it after a message with this bucket was stored. `hash` is the hash of the message, and `version` the
   * version of the bucket in it. `replaced` lists the older messages that are no longer needed.
   */
  confirm(version: number, replaced: readonly string[], hash: string, now: number): void {
    this.holders = [hash, ...this.holders.filter(old => old !== hash && !replaced.includes(old))];
    if (this.version === version && this.needsPush) {
      this.needsPush = false;
      this.unseenSince = now;
    }
  }

  /**
   * Returns true if no poll has returned our last push for an hour, so that the nodes may have lost it.
   * Returns false once the push was repeated a few times.
   */
  isLost(now: number): boolean {
    return (
      this.unseenSince > 0 &&
      now - this.unseenSince > LOST_AFTER_SECONDS &&
      this.retries < MAX_RETRIES
    );
  }

  /**
   * Uploads the bucket again with the next push, even if it has not changed. Its new message may then have
   * the same hash as the old one. So clear `holders`, because the push deletes the messages listed there.
   */
  pushAgain(isRetry: boolean): void {
    this.holders = [];
    this.needsPush = true;
    this.unseenSince = 0;
    this.retries = isRetry ? this.retries + 1 : 0;
  }

  /** Returns a text that changes whenever the bucket's part of the dump changes. */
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
