import sodium from 'libsodium-wrappers-sumo';
import type { Edit } from '../config/edit';
import { bytesOfKey, keyOf } from '../config/key';
import { type ConfigRecord, EXISTENCE } from '../config/record';
import {
  dateIn,
  flagValue,
  numberValue,
  priorityValue,
  readFlag,
  readNumber,
  readPriority,
  readTextOrNull,
  readValue,
  textValue,
  valueIn,
} from '../config/values';
import { CONSTANTS } from '../constants';
import {
  areEqual,
  concat,
  copyBytes,
  fromHex,
  NO_BYTES,
  pack,
  Reader,
  toHex,
} from '../crypto/bytes';
import { areCredentialsValid } from '../crypto/credentials';
import { idOfKey, keyOfId } from '../crypto/ids';
import { keyPairOfSeed } from '../crypto/keys';
import type {
  Community,
  Id,
  LegacyGroup,
  LegacyGroupInput,
  LegacyGroupMember,
  UserGroup,
  UserGroupInput,
} from '../types';
import { AccountObject, type AccountObjectKind, type ObjectOptions } from './account_object';
import {
  buildFullUrl,
  COMMUNITY_LETTER,
  communityKey,
  describeCommunity,
  parseCommunityUrl,
  parseFullCommunityUrl,
  roomUrlOfKey,
} from './community_address';

const GROUP_LETTER = 'g';
const LEGACY_GROUP_LETTER = 'l';

const GROUP = {
  secretKey: 1,
  authData: 2,
  priority: 3,
  name: 4,
  joinedAtSeconds: 5,
  invitePending: 6,
  mark: 7,
  disappearingTimerSeconds: 8,
};
const SECRET_KEY_BYTES = 64;
const AUTH_DATA_BYTES = 100;

/**
 * Declining an invitation is dated at most this many seconds after it, and accepting it always later. So the
 * group stays if one device declines and another one accepts.
 */
const DECLINED_AFTER = 10;
const KICKED = 1;
const DESTROYED = 2;

const LEGACY_GROUP = {
  name: 1,
  priority: 2,
  members: 3,
  disappearingTimerSeconds: 4,
  joinedAtSeconds: 5,
  encPubkey: 6,
  encSeckey: 7,
};

const COMMUNITY = { serverKey: 1, priority: 2 };

const NAME_LENGTH = CONSTANTS.BASE_GROUP_MAX_NAME_LENGTH;

/** `isMirrored` returns true for the fields that the application also stores in its database. */
const KIND: AccountObjectKind = {
  name: 'groups',
  namespace: 5,
  isMirrored: (key, field) =>
    key[0] === LEGACY_GROUP_LETTER ||
    (key[0] === COMMUNITY_LETTER && field !== COMMUNITY.serverKey) ||
    (key[0] === GROUP_LETTER && field === GROUP.priority),
};

/** The groups and communities that we are in. */
export class UserGroupsWrapperNode extends AccountObject {
  constructor(secretKey: Uint8Array, dump?: Uint8Array | null, options: ObjectOptions = {}) {
    super(KIND, secretKey, dump, options);
  }

  createGroup(): UserGroup {
    const { publicKey, secretKey } = keyPairOfSeed(sodium.randombytes_buf(32));
    const pubkeyHex = idOfKey('03', publicKey);
    this.config.save(groupKey(pubkeyHex), [{ field: GROUP.secretKey, value: secretKey }]);
    return this.getKnownGroup(pubkeyHex);
  }

  getGroup(id: Id): UserGroup | null {
    const key = groupKey(id);
    const record = this.config.get(key);
    return record && toGroup(key, record);
  }

  /** Returns true if an admin of the group has signed the credentials. */
  areCredentialsValid(id: Id, credentials: Uint8Array): boolean {
    return areCredentialsValid(keyOfId(id, '03'), credentials);
  }

  getAllGroups(): UserGroup[] {
    return this.entriesOf(GROUP_LETTER).map(([key, record]) => toGroup(key, record));
  }

  /**
   * Saves a group. If only a priority is given and the group does not exist, creates nothing and returns
   * null.
   */
  setGroup(group: UserGroupInput): UserGroup | null {
    const key = groupKey(group.pubkeyHex);
    this.renewInvitation(key, group.joinedAtSeconds ?? 0);
    const stored = this.config.get(key);
    const edits = editGroup(group, stored);
    if (stored || edits.some(({ field }) => field !== GROUP.priority)) {
      this.config.save(key, edits);
    }
    return this.getGroup(group.pubkeyHex);
  }

  /**
   * Marks the group as one from which we were removed. If another device has got a new invitation after
   * `removedAtSeconds`, that one counts.
   */
  markGroupKicked(id: Id, removedAtSeconds = Number.POSITIVE_INFINITY): UserGroup {
    return this.markGroup(id, KICKED, Math.min(removedAtSeconds, this.now() / 1000));
  }

  markGroupDestroyed(id: Id): UserGroup {
    return this.markGroup(id, DESTROYED);
  }

  /** Clears the mark of an earlier removal, because we were invited again. */
  markGroupInvited(id: Id): UserGroup {
    this.getKnownGroup(id);
    this.config.save(groupKey(id), [{ field: GROUP.mark, value: NO_BYTES }]);
    return this.getKnownGroup(id);
  }

  /**
   * Accepts an invitation. Gives the group a later date than `declineGroup` does, so that the group stays if
   * another device declines the same invitation.
   */
  acceptGroup(id: Id): UserGroup {
    const key = groupKey(id);
    const { joinedAtSeconds } = this.getKnownGroup(id);
    const dropped = [EXISTENCE, GROUP.invitePending, GROUP.mark];
    const kept = this.config.get(key)!.fields.filter(({ number }) => !dropped.includes(number));
    this.config.erase(key);
    const time = Math.max(this.now() / 1000, joinedAtSeconds + DECLINED_AFTER + 1);
    this.config.save(key, [
      { field: EXISTENCE, value: NO_BYTES, time },
      ...kept.map(({ number: field, value }) => ({ field, value })),
    ]);
    return this.getKnownGroup(id);
  }

  /** Deletes an invitation. If another device has accepted it, the group stays. */
  declineGroup(id: Id): void {
    const invitedAt = this.getGroup(id)?.joinedAtSeconds ?? 0;
    const now = Math.floor(this.now() / 1000);
    this.config.erase(groupKey(id), Math.min(now, invitedAt + DECLINED_AFTER));
  }

  eraseGroup(id: Id): void {
    this.config.erase(groupKey(id));
  }

  /**
   * Returns when one of our devices last left, declined or deleted the group, in seconds, or 0 if none did.
   */
  getGroupErasedAt(id: Id): number {
    return this.config.deletedAt(groupKey(id));
  }

  /** Returns a community. `url` may lack the server's key. */
  getCommunityByFullUrl(url: string): Community | null {
    const key = communityKey(parseCommunityUrl(url).roomUrl);
    const record = this.config.get(key);
    return record && toCommunity(key, record);
  }

  getAllCommunities(): Community[] {
    return this.entriesOf(COMMUNITY_LETTER).map(([key, record]) => toCommunity(key, record));
  }

  setCommunityByFullUrl(url: string, priority: number): void {
    this.config.save(...editCommunity(url, priority));
  }

  /** Adds a community that the database still contains, after the saved configuration (the dump) was lost. */
  restoreCommunityByFullUrl(url: string, priority: number): void {
    this.config.restore(...editCommunity(url, priority));
  }

  eraseCommunityByFullUrl(url: string): void {
    this.config.erase(communityKey(parseCommunityUrl(url).roomUrl));
  }

  buildFullUrlFromDetails(baseUrl: string, room: string, serverKey: string): string {
    return buildFullUrl(baseUrl, room, serverKey);
  }

  getAllLegacyGroups(): LegacyGroup[] {
    return this.entriesOf(LEGACY_GROUP_LETTER).map(([key, record]) => toLegacyGroup(key, record));
  }

  setLegacyGroup(group: LegacyGroupInput): void {
    const seconds = numberValue;
    this.config.save(legacyGroupKey(group.pubkeyHex), [
      { field: LEGACY_GROUP.name, value: textValue(group.name, NAME_LENGTH) },
      { field: LEGACY_GROUP.priority, value: priorityValue(group.priority) },
      { field: LEGACY_GROUP.members, value: membersValue(group.members ?? []) },
      {
        field: LEGACY_GROUP.disappearingTimerSeconds,
        value: seconds(group.disappearingTimerSeconds),
      },
      { field: LEGACY_GROUP.joinedAtSeconds, value: seconds(group.joinedAtSeconds) },
      { field: LEGACY_GROUP.encPubkey, value: copyBytes(group.encPubkey ?? NO_BYTES) },
      { field: LEGACY_GROUP.encSeckey, value: copyBytes(group.encSeckey ?? NO_BYTES) },
    ]);
  }

  eraseLegacyGroup(id: Id): void {
    this.config.erase(legacyGroupKey(id));
  }

  private markGroup(id: Id, mark: number, time?: number): UserGroup {
    this.getKnownGroup(id);
    this.config.save(groupKey(id), [
      { field: GROUP.mark, value: numberValue(mark), time },
      { field: GROUP.secretKey, value: NO_BYTES, time },
      { field: GROUP.authData, value: NO_BYTES, time },
      { field: GROUP.disappearingTimerSeconds, value: NO_BYTES, time },
    ]);
    return this.getKnownGroup(id);
  }

  /**
   * Gives a known group the date of its new invitation. Another device may have left the group before, and the
   * deletion that we will merge then must not undo the invitation. It removes the admin key, though.
   */
  private renewInvitation(key: string, invitedAt: number): void {
    const stored = this.config.get(key);
    if (!stored || invitedAt <= readNumber(valueIn(stored, GROUP.joinedAtSeconds))) return;
    const renewed = stored.fields.filter(
      ({ number, date }) => ![GROUP.secretKey, GROUP.mark].includes(number) && date < invitedAt,
    );
    this.config.save(
      key,
      renewed.map(({ number: field, value }) => {
        return { field, value, time: invitedAt, isAlwaysWritten: true };
      }),
    );
  }

  private getKnownGroup(id: Id): UserGroup {
    const group = this.getGroup(id);
    if (!group) throw new Error('this group is not stored');
    return group;
  }

  private entriesOf(letter: string): [string, ConfigRecord][] {
    return this.config.entries().filter(([key]) => key[0] === letter);
  }
}

function groupKey(id: Id): string {
  return GROUP_LETTER + keyOf(keyOfId(id, '03'));
}

function legacyGroupKey(id: Id): string {
  return LEGACY_GROUP_LETTER + keyOf(keyOfId(id, '05'));
}

/** Returns the changes for a group. Null values keep the stored ones. */
function editGroup(group: UserGroupInput, stored: ConfigRecord | null): Edit[] {
  const edits: Edit[] = [];
  const give = <T>(field: number, input: T | null | undefined, spell: (input: T) => Uint8Array) => {
    if (input !== null && input !== undefined) {
      edits.push({ field, value: spell(input) });
    }
  };
  give(GROUP.secretKey, group.secretKey, bytes => credentialsValue(bytes, SECRET_KEY_BYTES));
  give(GROUP.authData, group.authData, bytes => credentialsValue(bytes, AUTH_DATA_BYTES));
  const credentials = edits.splice(0);
  give(GROUP.priority, group.priority, priorityValue);
  give(GROUP.name, group.name, name => textValue(name, NAME_LENGTH));
  give(GROUP.joinedAtSeconds, group.joinedAtSeconds, numberValue);
  give(GROUP.invitePending, group.invitePending, flagValue);
  give(GROUP.disappearingTimerSeconds, group.disappearingTimerSeconds, numberValue);
  const hasNewCredentials = credentials.some(
    ({ field, value }) => value.length > 0 && !areEqual(value, valueIn(stored, field)),
  );
  if (hasNewCredentials) credentials.push({ field: GROUP.mark, value: NO_BYTES });
  // Credentials have the date of their invitation. If this device has received it late, another one may know of a
  // newer removal.
  const time = group.joinedAtSeconds || undefined;
  return [...edits, ...credentials.map(edit => ({ ...edit, time }))];
}

/**
 * Checks the length, because strangers send credentials with invitations. Very long ones would use up the
 * space in the configuration.
 */
function credentialsValue(credentials: Uint8Array, length: number): Uint8Array {
  if (credentials.length > 0 && credentials.length !== length) {
    throw new Error(`the credentials of a group must have ${length} bytes`);
  }
  return copyBytes(credentials);
}

function toGroup(key: string, record: ConfigRecord): UserGroup {
  const marked = valueIn(record, GROUP.mark);
  // Marking a group deletes its credentials. Newer ones come from an invitation that another device has received.
  const readCredentials = (field: number) =>
    marked.length > 0 && dateIn(record, field) <= dateIn(record, GROUP.mark)
      ? null
      : readBytesOrNull(valueIn(record, field));
  const secretKey = readCredentials(GROUP.secretKey);
  const authData = readCredentials(GROUP.authData);
  const mark = secretKey || authData ? 0 : readNumber(marked);
  return {
    pubkeyHex: idOfKey('03', bytesOfKey(key.slice(1))),
    secretKey,
    authData,
    priority: readPriority(valueIn(record, GROUP.priority)),
    name: readTextOrNull(valueIn(record, GROUP.name)),
    joinedAtSeconds: readNumber(valueIn(record, GROUP.joinedAtSeconds)),
    invitePending: readFlag(valueIn(record, GROUP.invitePending)),
    kicked: mark === KICKED,
    destroyed: mark === DESTROYED,
    disappearingTimerSeconds: readNumber(valueIn(record, GROUP.disappearingTimerSeconds)),
  };
}

function toCommunity(key: string, record: ConfigRecord): Community {
  return {
    ...describeCommunity(roomUrlOfKey(key), toHex(valueIn(record, COMMUNITY.serverKey))),
    priority: readPriority(valueIn(record, COMMUNITY.priority)),
  };
}

function toLegacyGroup(key: string, record: ConfigRecord): LegacyGroup {
  return {
    pubkeyHex: idOfKey('05', bytesOfKey(key.slice(1))),
    name: readTextOrNull(valueIn(record, LEGACY_GROUP.name)) ?? '',
    priority: readPriority(valueIn(record, LEGACY_GROUP.priority)),
    members: readMembers(valueIn(record, LEGACY_GROUP.members)),
    disappearingTimerSeconds: readNumber(valueIn(record, LEGACY_GROUP.disappearingTimerSeconds)),
    joinedAtSeconds: readNumber(valueIn(record, LEGACY_GROUP.joinedAtSeconds)),
    encPubkey: valueIn(record, LEGACY_GROUP.encPubkey).slice(),
    encSeckey: valueIn(record, LEGACY_GROUP.encSeckey).slice(),
  };
}

/**
 * Encodes members. Each has a key and one byte, which is 1 for admins. Later versions may add further bytes.
 */
function membersValue(members: readonly LegacyGroupMember[]): Uint8Array {
  return pack(
    ...members
      .filter(({ pubkeyHex }) => /^05[0-9a-f]{64}$/i.test(pubkeyHex))
      .map(({ pubkeyHex, isAdmin }) =>
        concat(keyOfId(pubkeyHex, '05'), Uint8Array.of(isAdmin ? 1 : 0)),
      ),
  );
}

function readMembers(value: Uint8Array): LegacyGroupMember[] {
  return readValue<LegacyGroupMember[]>(value, [], reader => {
    const members: LegacyGroupMember[] = [];
    while (!reader.isAtEnd) {
      const member = new Reader(reader.blob());
      members.push({ pubkeyHex: idOfKey('05', member.bytes(32)), isAdmin: member.byte() === 1 });
    }
    return members;
  });
}

function readBytesOrNull(value: Uint8Array): Uint8Array | null {
  return value.length > 0 ? value.slice() : null;
}

function editCommunity(url: string, priority: number): [key: string, edits: Edit[]] {
  const { roomUrl, serverKey } = parseFullCommunityUrl(url);
  return [
    communityKey(roomUrl),
    [
      { field: COMMUNITY.serverKey, value: fromHex(serverKey) },
      { field: COMMUNITY.priority, value: priorityValue(priority) },
    ],
  ];
}
