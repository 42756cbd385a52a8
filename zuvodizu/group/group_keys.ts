/** All keys of one group that we know, and who can read the current one. */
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
/** Messages live on the swarm for 14 days; older keys need no longer be there for newcomers. */
const MOST_ACTIVE_KEYS = 8;
/** A node that lies about hashes must not make us remember ever more of them. */
const MOST_HASHES = 100;

/** How often a new key is stored while no merge brings it back. */
const MOST_PUSHES = 5;

interface KnownKey extends GroupKey {
  /** 0 once a stored message has brought the key. */
  pushesLeft: number;
  /** Was stored since the last merge, which will tell whether it arrived. */
  isUnderway: boolean;
  /** Others can have it by now. */
  isOut: boolean;
  /** The newest stored messages that carry the key. */
  hashes: string[];
}

export class GroupKeys {
  /** The first is the current one. */
  private known: KnownKey[] = [];
  private readers = new Set<string>();
  private lastPushed: KnownKey[] = [];
  /** Made for messages that go out together with it. */
  private keyForNextPush: GroupKey | null = null;
  private open: (message: Uint8Array) => KeysMessage;

  constructor(group: GroupIdentity, dump: Uint8Array | null) {
    this.open = keysOpener(group);
    if (dump) {
      this.read(new Reader(dump));
    }
  }

  /** Admins read every message, whoever it is for. */
  readAsAdmin(group: GroupIdentity): void {
    this.open = keysOpener(group);
  }

  get current(): GroupKey | null {
    return this.known[0] ?? null;
  }

  /**
   * For messages to the group. Whoever finds one before its key has lost it, so a new key has to
   * be out first, or go out with the message.
   */
  get forMessages(): GroupKey | null {
    return this.keyForNextPush ?? this.known.find(key => key.isOut) ?? this.current;
  }

  /** Newest first. */
  get all(): GroupKey[] {
    return this.known;
  }

  get needsPush(): boolean {
    return this.known.some(key => key.pushesLeft > 0 && !key.isUnderway);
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
   * All keys that no stored message has brought yet; null when there are none. Those that were stored a moment
   * ago stay away from who has come since.
   */
  push(groupSecretKey: Uint8Array, readers: Uint8Array[]): Uint8Array | null {
    this.lastPushed = this.known.filter(key => key.pushesLeft > 0 && !key.isUnderway);
    this.keyForNextPush = null;
    if (this.lastPushed.length === 0) return null;
    this.addReaders(readers);
    return sealKeys(groupSecretKey, { keys: this.lastPushed, readers });
  }

  /** The answer to a push says nothing about the keys; the next merge does. */
  confirmPushed(): void {
    for (const key of this.lastPushed) {
      key.isUnderway = true;
      key.isOut = true;
    }
    this.lastPushed = [];
  }

  /** To be called after each poll. A message that we missed there won't come again. */
  noteArrivals(): void {
    for (const key of this.known.filter(({ isUnderway }) => isUnderway)) {
      key.isUnderway = false;
      key.pushesLeft = Math.max(key.pushesLeft - 1, 0);
    }
  }

  /** Gives a few members the keys that the others have; newer ones reach them with the next push. */
  makeSupplement(groupSecretKey: Uint8Array, readers: Uint8Array[]): Uint8Array {
    const keys = this.known.filter(key => key.isOut);
    return keys.length > 0 ? sealKeys(groupSecretKey, { keys, readers }) : NO_BYTES;
  }

  /** Messages for others, and forged ones, change nothing. */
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
      known.isOut = true;
      known.hashes = [...new Set([...known.hashes, message.hash])].slice(-MOST_HASHES);
    }
    if (opened.keys.some(key => isSameKey(key, this.known[0]))) {
      this.addReaders(opened.readers);
    }
  }

  /** The swarm may have lost the keys: the one that messages are written with has to be there. */
  sendAgain(): void {
    const inUse = this.known.find(key => key.isOut);
    if (inUse) {
      inUse.pushesLeft = MOST_PUSHES;
    }
  }

  activeHashes(): string[] {
    return [...new Set(this.known.slice(0, MOST_ACTIVE_KEYS).flatMap(key => key.hashes))];
  }

  dump(): Uint8Array {
    const keys = this.known.map(({ generation, key, pushesLeft, isOut, hashes }) =>
      concat(
        int(generation),
        key,
        int(pushesLeft),
        int(isOut ? 1 : 0),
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
      isUnderway: false,
      isOut: reader.int() === 1,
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
      isUnderway: false,
      isOut: false,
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

/** Two admins may make the same generation; everybody then takes the greater key. */
function newestFirst(a: GroupKey, b: GroupKey): number {
  return b.generation - a.generation || compareBytes(b.key, a.key);
}

function isSameKey(a: GroupKey, b: GroupKey): boolean {
  return a.generation === b.generation && areEqual(a.key, b.key);
}
