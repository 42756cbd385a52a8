import { ConfigObject, type ConfigOwner } from '../config/config_object';
import type { Edit } from '../config/edit';
import { bytesOfKey, keyOf } from '../config/key';
import { type ConfigRecord, EXISTENCE, latestDate } from '../config/record';
import {
  detailsValue,
  flagValue,
  numberValue,
  readDetails,
  readFlag,
  readNumber,
  textValue,
  valueIn,
} from '../config/values';
import { CONSTANTS } from '../constants';
import { NO_BYTES } from '../crypto/bytes';
import { idOfKey, keyOfId } from '../crypto/ids';
import type { GroupMember, GroupMemberStatus, Id, MemberProfile } from '../types';

const NAMESPACE = 14;
const ACCOUNT_KEY_BYTES = 32;

const STATUS = 1;
const NOMINATED_ADMIN = 2;
const SUPPLEMENT = 3;
const DETAILS = 4;
const INVITED_AT = 5;

/** How many seconds it takes at most until a removal has ended and all other admins know of it. */
const LONGEST_REMOVAL = 60;

/**
 * The first digit of a status number tells its kind: invitation, promotion or removal. If a later version has
 * stored a new number, this version only recognises the kind.
 */
const INVITE = 1;
const PROMOTION = 2;
const REMOVED = 3;
const STATUS_NUMBERS: Partial<Record<GroupMemberStatus, number>> = {
  INVITE_NOT_SENT: 10,
  INVITE_SENT: 11,
  INVITE_FAILED: 12,
  INVITE_ACCEPTED: 13,
  PROMOTION_NOT_SENT: 20,
  PROMOTION_SENT: 21,
  PROMOTION_FAILED: 22,
  PROMOTION_ACCEPTED: 23,
  REMOVED_MEMBER: 30,
  REMOVED_MEMBER_AND_MESSAGES: 31,
};
const UNKNOWN_STATUS: Record<number, GroupMemberStatus> = {
  [INVITE]: 'INVITE_UNKNOWN',
  [PROMOTION]: 'PROMOTION_UNKNOWN',
  [REMOVED]: 'REMOVED_UNKNOWN',
};

/** The members of a group. Callers have to check for the admin key before a change. */
export class GroupMembersConfig {
  readonly config: ConfigObject;
  /** Members whose invitation is being sent. Only kept in memory. */
  private readonly sending = new Set<string>();

  constructor(
    private readonly owner: Omit<ConfigOwner, 'namespace' | 'isMirrored'>,
    dump: Uint8Array | null,
  ) {
    this.config = new ConfigObject(
      { ...owner, namespace: NAMESPACE, isMirrored: () => false },
      dump,
    );
  }

  get(id: Id): GroupMember | null {
    const key = memberKey(id);
    const record = this.config.get(key);
    return record && this.toMember(key, record);
  }

  getAll(): GroupMember[] {
    return this.entries().map(([key, record]) => this.toMember(key, record));
  }

  getAllPendingRemovals(): GroupMember[] {
    return this.getAll().filter(({ memberStatus }) => memberStatus.startsWith('REMOVED'));
  }

  /**
   * Adds or replaces a member. After a removal, the new record gets a date in the future. Otherwise another
   * admin who is still finishing the removal would delete it.
   */
  constructAndSet(id: Id): void {
    const key = memberKey(id);
    const record = this.config.get(key);
    const isBack = record ? familyOf(record) === REMOVED : this.config.hasTrace(key);
    if (isBack) this.config.erase(key);
    const time = this.owner.now() / 1000 + 2 * LONGEST_REMOVAL;
    this.config.save(key, [
      ...(isBack ? [{ field: EXISTENCE, value: NO_BYTES, time }] : []),
      editStatus('INVITE_NOT_SENT'),
      this.editInvitedAt(),
      ...[NOMINATED_ADMIN, SUPPLEMENT, DETAILS].map(field => ({ field, value: NO_BYTES })),
    ]);
    this.sending.add(key);
  }

  setStatus(id: Id, status: GroupMemberStatus): void {
    const key = this.keyOfKnown(id);
    const isPromotion = Math.floor(STATUS_NUMBERS[status]! / 10) === PROMOTION;
    this.config.save(key, [
      editStatus(status),
      ...(isPromotion ? [{ field: NOMINATED_ADMIN, value: flagValue(true) }] : []),
      ...(status === 'INVITE_NOT_SENT' ? [this.editInvitedAt()] : []),
    ]);
    this.sending.delete(key);
  }

  /** Sets a member's profile if it is newer than the stored one. */
  setProfileDetails(id: Id, profile: MemberProfile): void {
    const key = this.keyOfKnown(id);
    const stored = valueIn(this.config.get(key), DETAILS);
    const time = profile.profileUpdatedSeconds || 0;
    if (stored.length === 0 || time > readDetails(stored).profileUpdatedSeconds) {
      const name = textValue(profile.name, CONSTANTS.CONTACT_MAX_NAME_LENGTH);
      const value = detailsValue(time, name, profile.profilePicture);
      this.config.save(key, [{ field: DETAILS, value, time }]);
    }
  }

  setSupplement(id: Id): void {
    this.config.save(this.keyOfKnown(id), [{ field: SUPPLEMENT, value: flagValue(true) }]);
  }

  /**
   * Marks members for removal. The mark gets a date in the future, so that an admin who does not know of it
   * yet can't undo it.
   */
  markPendingRemoval(ids: readonly Id[], withMessages: boolean): void {
    const mark = editStatus(withMessages ? 'REMOVED_MEMBER_AND_MESSAGES' : 'REMOVED_MEMBER');
    for (const key of ids.map(memberKey)) {
      const record = this.config.get(key);
      if (!record) continue;
      const latest = Math.max(Math.floor(this.owner.now() / 1000), latestDate(record));
      this.config.save(key, [{ ...mark, after: latest + LONGEST_REMOVAL }]);
      this.sending.delete(key);
    }
  }

  /** Removes the members. Returns true if any of them was still a member. */
  erase(ids: readonly Id[]): boolean {
    const known = ids.map(memberKey).filter(key => this.config.get(key));
    for (const key of known) {
      this.config.erase(key);
      this.sending.delete(key);
    }
    return known.length > 0;
  }

  resetAllSendingState(): void {
    this.sending.clear();
  }

  /** Returns the keys of all members who should be able to read the group's messages. */
  readerKeys(): Uint8Array[] {
    return this.entries()
      .filter(([, record]) => familyOf(record) !== REMOVED)
      .map(([key]) => bytesOfKey(key));
  }

  wasErased(key: Uint8Array): boolean {
    return this.config.hasTrace(keyOf(key));
  }

  /** Returns all members. Ignores invalid records, which a faulty or malicious admin may have written. */
  private entries(): [string, ConfigRecord][] {
    return this.config.entries().filter(([key]) => key.length === ACCOUNT_KEY_BYTES);
  }

  private keyOfKnown(id: Id): string {
    const key = memberKey(id);
    if (!this.config.get(key)) throw new Error('not a member of this group');
    return key;
  }

  private editInvitedAt(): Edit {
    return { field: INVITED_AT, value: numberValue(this.owner.now() / 1000) };
  }

  private toMember(key: string, record: ConfigRecord): GroupMember {
    const details = readDetails(valueIn(record, DETAILS));
    return {
      pubkeyHex: idOfKey('05', bytesOfKey(key)),
      name: details.name ?? '',
      profilePicture: details.profilePicture,
      memberStatus: this.readStatus(key, record),
      nominatedAdmin: readFlag(valueIn(record, NOMINATED_ADMIN)),
      supplement: readFlag(valueIn(record, SUPPLEMENT)),
      profileUpdatedSeconds: details.profileUpdatedSeconds,
      invitedAtSeconds: readNumber(valueIn(record, INVITED_AT)),
    };
  }

  private readStatus(key: string, record: ConfigRecord): GroupMemberStatus {
    const number = readNumber(valueIn(record, STATUS));
    if (number === STATUS_NUMBERS.INVITE_NOT_SENT && this.sending.has(key)) return 'INVITE_SENDING';
    const known = Object.entries(STATUS_NUMBERS).find(([, stored]) => stored === number);
    return (known?.[0] as GroupMemberStatus) ?? UNKNOWN_STATUS[familyOf(record)];
  }
}

function memberKey(id: Id): string {
  return keyOf(keyOfId(id, '05'));
}

function editStatus(status: GroupMemberStatus): Edit {
  return { field: STATUS, value: numberValue(STATUS_NUMBERS[status]) };
}

function familyOf(record: ConfigRecord): number {
  const family = Math.floor(readNumber(valueIn(record, STATUS)) / 10);
  return family in UNKNOWN_STATUS ? family : INVITE;
}
