/**
 * The shared state of a group: its info, members and keys. Info and members are config objects. They are
 * encrypted with the group's current key and signed by an admin.
 */
import type { ConfigOwner, Opened } from '../config/config_object';
import { isHash } from '../config/pushes';
import { areEqual, blob, concat, int, Reader, toText } from '../crypto/bytes';
import { keyPairOfSeed, publicKeyOf, seedOf } from '../crypto/keys';
import { GroupInfoConfig } from '../objects/group_info';
import { GroupMembersConfig } from '../objects/group_members';
import type { ConfigConfirm, ConfigMessage, ConfigPush } from '../types';
import { GroupKeys } from './group_keys';
import type { GroupIdentity } from './keys_message';
import { type Kind, openSigned, sealSigned } from './signed_config';

export interface GroupMerge {
  groupInfo: ConfigMessage[];
  groupMember: ConfigMessage[];
  groupKeys: ConfigMessage[];
}

export interface GroupPush {
  groupInfo: ConfigPush | null;
  groupMember: ConfigPush | null;
  groupKeys: { data: Uint8Array; namespace: number } | null;
}

export interface GroupConfirm {
  groupInfo: ConfigConfirm | null;
  groupMember: ConfigConfirm | null;
}

export interface GroupTools {
  /** Returns the current time in milliseconds. */
  now(): number;
  /** Returns a new key of 32 random bytes. */
  makeKey(): Uint8Array;
}

const KEYS_NAMESPACE = 12;
const DUMP_START = concat(Uint8Array.of(1), blob('group'));

/**
 * How many unreadable messages are kept, because their key may arrive later. Messages longer than
 * `LONGEST_WAITING` bytes are not kept, because no valid message is that long.
 */
const MOST_WAITING = 8;
const LONGEST_WAITING = 76_000;

export class GroupState {
  readonly info: GroupInfoConfig;
  readonly members: GroupMembersConfig;
  readonly keys: GroupKeys;
  private waiting: (ConfigMessage & { kind: Kind })[] = [];
  /** True once we have merged a list of members that is encrypted with the current key. */
  private knowsMembersOfKey = false;
  private hasChanged = false;
  /** The messages that no known key could open during the last merge. */
  private readonly unopened = new Set<Uint8Array>();

  constructor(
    readonly group: GroupIdentity,
    dump: Uint8Array | null,
    private readonly tools: GroupTools,
  ) {
    const parts = dump && readDump(dump);
    this.keys = new GroupKeys(group, parts?.keys ?? null);
    this.info = new GroupInfoConfig(this.owner('info'), parts?.info ?? null);
    this.members = new GroupMembersConfig(this.owner('members'), parts?.members ?? null);
    if (parts) {
      this.waiting = parts.waiting;
      this.knowsMembersOfKey = parts.knowsMembersOfKey;
    } else {
      this.hasChanged = true;
    }
  }

  /** Returns the group's secret key. Throws if we are no admin. */
  requireAdmin(): Uint8Array {
    if (!this.group.secretKey) throw new Error('only an admin can change the group');
    return this.group.secretKey;
  }

  loadAdminKey(secretKey: Uint8Array): void {
    checkAdminKey(this.group.publicKey, secretKey);
    this.group.secretKey = secretKey;
    this.keys.readAsAdmin(this.group);
  }

  /**
   * Adds a new encryption key. With `isPushedAtOnce`, the next messages already use it, so the caller must
   * store them together with the key.
   */
  rekey({ isPushedAtOnce = false } = {}): void {
    this.keys.addNext(this.tools.makeKey(), this.members.readerKeys(), isPushedAtOnce);
    this.startNewKey();
  }

  get needsPush(): boolean {
    return (
      this.group.secretKey !== null &&
      (this.keys.needsPush || this.info.config.needsPush() || this.members.config.needsPush())
    );
  }

  push(): GroupPush {
    const { info, members, keys } = this;
    if (!this.group.secretKey) return { groupInfo: null, groupMember: null, groupKeys: null };
    const keysMessage = keys.push(this.group.secretKey, members.readerKeys());
    this.hasChanged ||= keysMessage !== null;
    return {
      groupInfo: info.config.needsPush() ? info.config.push() : null,
      groupMember: members.config.needsPush() ? members.config.push() : null,
      groupKeys: keysMessage && { data: keysMessage, namespace: KEYS_NAMESPACE },
    };
  }

  confirmPushed({ groupInfo, groupMember }: GroupConfirm): void {
    this.keys.confirmPushed();
    if (groupInfo) {
      this.info.config.confirmPushed(groupInfo);
    }
    if (groupMember) {
      this.members.config.confirmPushed(groupMember);
    }
  }

  /** Merges stored messages. Starts with the keys, since the other messages may need them. */
  merge({ groupInfo, groupMember, groupKeys }: GroupMerge): void {
    this.mergeKeys(groupKeys.filter(({ hash }) => isHash(hash)));
    const messages = [
      ...this.waiting,
      ...groupInfo.map(message => ({ ...message, kind: 'info' as const })),
      ...groupMember.map(message => ({ ...message, kind: 'members' as const })),
    ];
    this.unopened.clear();
    this.info.config.merge(messages.filter(message => message.kind === 'info'));
    this.members.config.merge(messages.filter(message => message.kind === 'members'));
    this.keepWaiting(messages.filter(message => this.unopened.has(message.data)));
    if (this.group.secretKey && this.hasWrongReaders()) {
      this.rekey();
    }
  }

  activeHashes(): string[] {
    return [
      ...this.info.config.activeHashes(),
      ...this.members.config.activeHashes(),
      ...this.keys.activeHashes(),
    ];
  }

  get needsDump(): boolean {
    return this.hasChanged || this.info.config.needsDump || this.members.config.needsDump;
  }

  markDumped(): void {
    this.hasChanged = false;
    this.info.config.markDumped();
    this.members.config.markDumped();
  }

  dump(): Uint8Array {
    return concat(
      DUMP_START,
      blob(this.info.config.toDump()),
      blob(this.members.config.toDump()),
      blob(this.keys.dump()),
      int(this.knowsMembersOfKey ? 1 : 0),
      int(this.waiting.length),
      ...this.waiting.flatMap(({ kind, hash, data }) => [blob(kind), blob(hash), blob(data)]),
    );
  }

  private mergeKeys(messages: ConfigMessage[]): void {
    const before = this.keys.current;
    for (const message of messages) {
      this.keys.merge(message);
    }
    this.keys.noteArrivals();
    this.hasChanged ||= messages.length > 0;
    if (this.keys.current !== before) {
      this.startNewKey();
    }
  }

  /** Stores everything again under the new key, because new members may have no older one. */
  private startNewKey(): void {
    this.hasChanged = true;
    this.knowsMembersOfKey = false;
    this.info.config.pushAllUnderNewKey();
    this.members.config.pushAllUnderNewKey();
  }

  /**
   * Returns true if a removed person has the current key, or if a member lacks it. This happens if two admins
   * change the group at the same time.
   */
  private hasWrongReaders(): boolean {
    const { keys, members } = this;
    return (
      keys.current !== null &&
      (keys.currentReaders.some(reader => members.wasErased(reader)) ||
        (this.knowsMembersOfKey && members.readerKeys().some(reader => !keys.canRead(reader))))
    );
  }

  private keepWaiting(unopened: typeof this.waiting): void {
    const byHash = new Map(unopened.map(message => [message.hash, message]));
    const kept = [...byHash.values()]
      .filter(({ data }) => data.length <= LONGEST_WAITING)
      .slice(-MOST_WAITING);
    const isSame =
      kept.length === this.waiting.length &&
      kept.every(({ hash }, i) => hash === this.waiting[i].hash);
    this.hasChanged ||= !isSame;
    this.waiting = kept;
  }

  private owner(kind: Kind): Omit<ConfigOwner, 'namespace' | 'isMirrored'> {
    return {
      bucketSecret: this.group.publicKey,
      seal: content => this.seal(kind, content),
      open: data => this.open(kind, data),
      mayPush: () => this.group.secretKey !== null && this.keys.current !== null,
      onLongGap: () => {
        this.keys.sendAgain();
        this.hasChanged = true;
      },
      now: this.tools.now,
    };
  }

  private seal(kind: Kind, content: Uint8Array): Uint8Array {
    const key = this.keys.current;
    if (!key) throw new Error('the group has no key yet');
    return sealSigned(this.requireAdmin(), key, kind, content);
  }

  private open(kind: Kind, data: Uint8Array): Opened | null {
    const opened = openSigned(this.group.publicKey, this.keys.all, kind, data);
    if (!opened) {
      this.unopened.add(data);
    }
    if (!opened?.content) return null;
    const isReadableByAll = opened.key === this.keys.current;
    this.knowsMembersOfKey ||= isReadableByAll && kind === 'members';
    return { content: opened.content, isReadableByAll };
  }
}

function checkAdminKey(publicKey: Uint8Array, secretKey: Uint8Array): void {
  if (
    secretKey.length !== 64 ||
    !areEqual(publicKeyOf(secretKey), publicKey) ||
    !areEqual(keyPairOfSeed(seedOf(secretKey)).publicKey, publicKey)
  ) {
    throw new Error('the admin key does not belong to this group');
  }
}

function readDump(dump: Uint8Array) {
  const reader = new Reader(dump);
  if (!areEqual(reader.bytes(DUMP_START.length), DUMP_START)) {
    throw new Error('not the dump of a group, or one of a newer version');
  }
  const parts = {
    info: reader.blob(),
    members: reader.blob(),
    keys: reader.blob(),
    knowsMembersOfKey: reader.int() === 1,
    waiting: reader.list(() => ({
      kind: toText(reader.blob()) as Kind,
      hash: toText(reader.blob()),
      data: reader.blob().slice(),
    })),
  };
  reader.end();
  return parts;
}
