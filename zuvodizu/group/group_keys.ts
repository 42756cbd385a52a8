/** Stores all known encryption keys of a group, and which members have the current one. */
import {
  areEqual,
  blob,
  compareBytes,
  concat,
  fromHex,
  int,
  NO_BYTES,
  Reader,
  toHex,
  toText,
} from '../crypto/bytes';
import {
  type GroupIdentity,
  type GroupKey,
  type KeysMessage,
  keysOpener,
  sealKeys,
} from './keys_message';

const MOST_KEYS = 64;
/**
 * How many of the newest keys are kept on the swarm. Older ones are not needed, because their messages have
 * expired after 14 days.
 */
const MOST_ACTIVE_KEYS = 8;
/** The maximum number of stored hashes for each key. A malicious node could make up any number of them. */
const MOST_HASHES = 100;

/** A new key is uploaded again until a poll returns it, but at most this many times. */
const MOST_PUSHES = 5;

interface KnownKey extends GroupKey {
  /** How many more times the key may be uploaded. 0 once a poll has returned the key. */
  pushesLeft: number;
  /** True if the key was uploaded after the last poll. The next poll shows whether it arrived. */
  isUploaded: boolean;
  /** True if other members may have the key. */
  isShared: boolean;
  /** The hashes of the newest stored messages that contain the key. */
  hashes: string[];
}

export class GroupKeys {
  /** The known keys, newest first. The first one is the current key. */
  private known: KnownKey[] = [];
  private readers = new Set<string>();
  private lastPushed: KnownKey[] = [];
  /** A new key that is stored together with the first messages that use it. */
  private keyForNextPush: GroupKey | null = null;
  private open: (message: Uint8Array) => KeysMessage;

  constructor(group: GroupIdentity, dump: Uint8Array | null) {
    this.open = keysOpener(group);
    if (dump) {
      this.read(new Reader(dump));
    }
  }

  /**
   * Call it when we have become an admin. From then on, `merge` can decrypt every message that contains keys.
   */
  readAsAdmin(group: GroupIdentity): void {
    this.open = keysOpener(group);
  }

  get current(): GroupKey | null {
    return this.known[0] ?? null;
  }

  /**
   * The key for messages to the group. A new key is only used once it is stored, or if it is stored together
   * with the message. Otherwise members could not read the message yet.
   */
  get forMessages(): GroupKey | null {
    return this.keyForNextPush ?? this.known.find(key => key.isShared) ?? this.current;
  }

  /** Returns all known keys, newest first. */
  get all(): GroupKey[] {
    return this.known;
  }

  get needsPush(): boolean {
    return this.known.some(key => key.pushesLeft > 0 && !key.isUploaded);
  }

  canRead(member: Uint8Array): boolean {
    return this.readers.has(toHex(member));
  }

  get currentReaders(): Uint8Array[] {
    return [...this.readers].map(fromHex);
  }

  addNext(key: Uint8Array, readers: Uint8Array[], isPushedAtOnce: boolean): void {
    const generation = (this.current?.generation ?? 0) + 1;
    const next = this.add({ generation, key });
    this.keyForNextPush = isPushedAtOnce ? next : null;
    this.addReaders(readers);
  }

  /**
   * Returns a message with the keys that have to be uploaded, or null if there are none. Leaves out keys that
   * were uploaded since the last poll: people who have become members since then must not get them.
   */
  push(groupSecretKey: Uint8Array, readers: Uint8Array[]): Uint8Array | null {
    this.lastPushed = this.known.filter(key => key.pushesLeft > 0 && !key.isUploaded);
    this.keyForNextPush = null;
    if (this.lastPushed.length === 0) return null;
    this.addReaders(readers);
    return sealKeys(groupSecretKey, { keys: this.lastPushed, readers });
  }

  /**
   * Call it after the result of `push` was stored. Only the next merge shows whether the swarm has really
   * kept the keys.
   */
  confirmPushed(): void {
    for (const key of this.lastPushed) {
      key.isUploaded = true;
      key.isShared = true;
    }
    this.lastPushed = [];
  }

  /**
   * Call it after each poll. If a key was uploaded, but the poll has not returned it, the next push uploads
   * it again.
   */
  noteArrivals(): void {
    for (const key of this.known.filter(({ isUploaded }) => isUploaded)) {
      key.isUploaded = false;
      key.pushesLeft = Math.max(key.pushesLeft - 1, 0);
    }
  }

  /**
   * Returns a message that gives `readers` the keys that other members already have. Keys that nobody has yet
   * are sent later, to all members at once.
   */
  makeSupplement(groupSecretKey: Uint8Array, readers: Uint8Array[]): Uint8Array {
    const keys = this.known.filter(key => key.isShared);
    return keys.length > 0 ? sealKeys(groupSecretKey, { keys, readers }) : NO_BYTES;
  }

  /** Adds the keys in a message. Ignores messages for other members, and forged ones. */
  merge(message: { data: Uint8Array; hash: string }): void {
    let opened: KeysMessage;
    try {
      opened = this.open(message.data);
    } catch {
      return;
    }
    for (const key of opened.keys) {
      const known = this.add(key);
      known.pushesLeft = 0;
      known.isShared = true;
      known.hashes = [...new Set([...known.hashes, message.hash])].slice(-MOST_HASHES);
    }
    if (opened.keys.some(key => isSameKey(key, this.known[0]))) {
      this.addReaders(opened.readers);
    }
  }

  /** Call it if the swarm may have lost the key that is in use. The key is then uploaded again. */
  sendAgain(): void {
    const inUse = this.known.find(key => key.isShared);
    if (inUse) {
      inUse.pushesLeft = MOST_PUSHES;
    }
  }

  activeHashes(): string[] {
    return [...new Set(this.known.slice(0, MOST_ACTIVE_KEYS).flatMap(key => key.hashes))];
  }

  dump(): Uint8Array {
    const keys = this.known.map(({ generation, key, pushesLeft, isShared, hashes }) =>
      concat(
        int(generation),
        key,
        int(pushesLeft),
        int(isShared ? 1 : 0),
        int(hashes.length),
        ...hashes.map(blob),
      ),
    );
    const readers = this.currentReaders;
    return concat(int(keys.length), ...keys, int(readers.length), ...readers);
  }

  private read(reader: Reader): void {
    this.known = reader.list(() => ({
      generation: reader.int(),
      key: reader.bytes(32).slice(),
      pushesLeft: reader.int(),
      isUploaded: false,
      isShared: reader.int() === 1,
      hashes: reader.list(() => toText(reader.blob())),
    }));
    this.readers = new Set(reader.list(() => toHex(reader.bytes(32))));
    reader.end();
  }

  private add({ generation, key }: GroupKey): KnownKey {
    const known = this.known.find(other => isSameKey(other, { generation, key }));
    if (known) return known;
    const added = {
      generation,
      key: key.slice(),
      pushesLeft: MOST_PUSHES,
      isUploaded: false,
      isShared: false,
      hashes: [],
    };
    const before = this.current;
    this.known = [...this.known, added].sort(newestFirst).slice(0, MOST_KEYS);
    if (this.current !== before) {
      this.readers.clear();
    }
    return added;
  }

  private addReaders(readers: Uint8Array[]): void {
    for (const reader of readers) {
      this.readers.add(toHex(reader));
    }
  }
}

/**
 * Two admins may create a new key at the same time. Both keys then have the same generation number, and all
 * members use the greater key.
 */
function newestFirst(a: GroupKey, b: GroupKey): number {
  return b.generation - a.generation || compareBytes(b.key, a.key);
}

function isSameKey(a: GroupKey, b: GroupKey): boolean {
  return a.generation === b.generation && areEqual(a.key, b.key);
}
