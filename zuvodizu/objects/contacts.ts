import type { Edit } from '../config/edit';
import { bytesOfKey, keyOf } from '../config/key';
import { type ConfigRecord, EXISTENCE, type Field } from '../config/record';
import {
  dateIn,
  detailsValue,
  flagValue,
  numberValue,
  priorityValue,
  readDetails,
  readFlag,
  readNumber,
  readPriority,
  readTextOrNull,
  textValue,
  valueIn,
} from '../config/values';
import { CONSTANTS } from '../constants';
import { concat, NO_BYTES } from '../crypto/bytes';
import { idOfKey, keyOfId } from '../crypto/ids';
import type { Contact, ContactInput, ContactTimes, ExpirationMode, Id } from '../types';
import { AccountObject, type AccountObjectKind, type ObjectOptions } from './account_object';

const APPROVED = 1;
const APPROVED_ME = 2;
const BLOCKED = 3;
const PRIORITY = 4;
const NICKNAME = 5;
const EXPIRATION = 6;
const DETAILS = 7;
/** When the chat was last deleted. The next message shows the chat again, but older ones stay deleted. */
const HIDDEN_AT = 8;

const EXPIRATION_MODES: readonly ExpirationMode[] = ['off', 'deleteAfterRead', 'deleteAfterSend'];

const KIND: AccountObjectKind = {
  name: 'contacts',
  namespace: 3,
  isMirrored: (_key, field) => field !== HIDDEN_AT,
  isDecision,
  keepFromDeleted: keepBlock,
};

export class ContactsConfigWrapperNode extends AccountObject {
  constructor(secretKey: Uint8Array, dump?: Uint8Array | null, options: ObjectOptions = {}) {
    super(KIND, secretKey, dump, options);
  }

  get(id: Id): Contact | null {
    const key = contactKey(id);
    const record = this.config.get(key);
    return record && toContact(key, record);
  }

  /**
   * Returns when the contact was last deleted, hidden, blocked and unblocked, so that callers can recognise
   * older messages. A deleted contact can be blocked, too, if another device has blocked them since.
   */
  getTimes(id: Id): ContactTimes {
    const key = contactKey(id);
    const record = this.config.getEvenDeleted(key);
    const isBlocked = readFlag(valueIn(record, BLOCKED));
    const deletedAtSeconds = this.config.deletedAt(key);
    return {
      deletedAtSeconds,
      hiddenAtSeconds: readNumber(valueIn(record, HIDDEN_AT)),
      blockedAtSeconds: isBlocked ? dateIn(record, BLOCKED) : 0,
      unblockedAtSeconds: isBlocked ? 0 : Math.max(dateIn(record, BLOCKED), deletedAtSeconds),
    };
  }

  /**
   * Returns when each of our contacts was last deleted and hidden. Leaves out contacts that were neither
   * deleted nor hidden.
   */
  getDeletions(): Array<ContactTimes & { id: Id }> {
    return this.config
      .entries()
      .map(([key]) => idOfKey('05', bytesOfKey(key)))
      .map(id => ({ id, ...this.getTimes(id) }))
      .filter(({ deletedAtSeconds, hiddenAtSeconds }) => deletedAtSeconds + hiddenAtSeconds > 0);
  }

  /** Returns the contacts whose deletion is still stored, and when they were deleted. */
  getDeleted(): Array<{ id: Id; deletedAtSeconds: number }> {
    return this.config.traces().map(key => ({
      id: idOfKey('05', bytesOfKey(key)),
      deletedAtSeconds: this.config.deletedAt(key),
    }));
  }

  getAll(): Contact[] {
    return this.config.entries().map(([key, record]) => toContact(key, record));
  }

  /**
   * Saves a contact. Corrects invalid values, and throws only if the id is invalid. If it threw more often,
   * contacts would be missing in the configuration, and our devices would delete them.
   */
  set(contact: ContactInput): void {
    const key = contactKey(contact.id);
    const wasHidden = isHidden(this.config.get(key));
    this.config.save(key, this.editContact(contact));
    const record = this.config.get(key);
    if (wasHidden || !isHidden(record)) return;
    this.config.save(key, [{ field: HIDDEN_AT, value: numberValue(dateIn(record, PRIORITY)) }]);
  }

  /** Adds a contact that the database still contains, after the saved configuration (the dump) was lost. */
  restore(contact: ContactInput): void {
    this.config.restore(contactKey(contact.id), this.editContact(contact));
  }

  erase(id: Id): void {
    this.config.erase(contactKey(id), undefined, BLOCKED);
  }

  private editContact(contact: ContactInput): Edit[] {
    const created = contact.createdAtSeconds || Math.floor(this.now() / 1000);
    return [
      { field: EXISTENCE, value: numberValue(created) },
      { field: APPROVED, value: flagValue(contact.approved) },
      { field: APPROVED_ME, value: flagValue(contact.approvedMe) },
      { field: BLOCKED, value: flagValue(contact.blocked) },
      { field: PRIORITY, value: priorityValue(contact.priority) },
      { field: NICKNAME, value: textValue(contact.nickname, CONSTANTS.CONTACT_MAX_NAME_LENGTH) },
      { field: EXPIRATION, value: expirationValue(contact) },
      ...editDetails(this.config.get(contactKey(contact.id)), contact),
    ];
  }
}

const isHidden = (record: ConfigRecord | null) => readPriority(valueIn(record, PRIORITY)) < 0;

function isDecision({ number, date, value }: Field, record: ConfigRecord): boolean {
  const addedAt = dateIn(record, EXISTENCE);
  switch (number) {
    case EXISTENCE:
      // Unblocking a stranger also erases the record, but then it keeps the field `BLOCKED`.
      return record.fields.length === 0;
    case PRIORITY:
      // Blocking a stranger adds them as hidden, which is no decision about the chat.
      return date > addedAt || readPriority(value) > 0;
    case HIDDEN_AT:
      return readNumber(value) > addedAt;
    default:
      return [APPROVED, BLOCKED, NICKNAME, EXPIRATION].includes(number);
  }
}

/**
 * If another device has deleted a contact without knowing that they are blocked, keeps the block and the
 * profile.
 */
function keepBlock(old: ConfigRecord, trace: ConfigRecord): Edit[] {
  // If the other device knew that the contact was unblocked, the trace contains when. If the contact was
  // unblocked after the deletion, only the field's date says so.
  const unblockedAt = readNumber(valueIn(trace, BLOCKED)) || dateIn(trace, BLOCKED);
  if (!readFlag(valueIn(old, BLOCKED)) || unblockedAt >= dateIn(old, BLOCKED)) return [];
  return [
    { field: EXISTENCE, value: valueIn(old, EXISTENCE) },
    { field: BLOCKED, value: flagValue(true) },
    { field: PRIORITY, value: priorityValue(-1) },
    { field: DETAILS, value: valueIn(old, DETAILS), time: dateIn(old, DETAILS) },
  ];
}

function contactKey(id: Id): string {
  return keyOf(keyOfId(id, '05'));
}

function toContact(key: string, record: ConfigRecord): Contact {
  const expiration = valueIn(record, EXPIRATION);
  return {
    id: idOfKey('05', bytesOfKey(key)),
    createdAtSeconds: readNumber(valueIn(record, EXISTENCE)),
    approved: readFlag(valueIn(record, APPROVED)),
    approvedMe: readFlag(valueIn(record, APPROVED_ME)),
    blocked: readFlag(valueIn(record, BLOCKED)),
    priority: readPriority(valueIn(record, PRIORITY)),
    nickname: readTextOrNull(valueIn(record, NICKNAME)),
    expirationMode: EXPIRATION_MODES[expiration[0]] ?? 'off',
    expirationTimerSeconds: readNumber(expiration.subarray(1)),
    ...readDetails(valueIn(record, DETAILS)),
  };
}

/**
 * Packs the mode and the timer into one field, so that a merge can't combine the mode from one device with
 * the timer from another.
 */
function expirationValue({ expirationMode, expirationTimerSeconds }: ContactInput): Uint8Array {
  const mode = Math.max(EXPIRATION_MODES.indexOf(expirationMode as ExpirationMode), 0);
  const timer = numberValue(expirationTimerSeconds);
  return mode > 0 || timer.length > 0 ? concat(Uint8Array.of(mode), timer) : NO_BYTES;
}

/** Returns the edits that save a contact's profile, or none if the stored profile is newer or equally old. */
function editDetails(stored: ConfigRecord | null, contact: ContactInput): Edit[] {
  const time = contact.profileUpdatedSeconds || 0;
  const storedTime = readDetails(valueIn(stored, DETAILS)).profileUpdatedSeconds;
  if (time <= storedTime && storedTime > 0) return [];
  const name = textValue(contact.name, CONSTANTS.CONTACT_MAX_NAME_LENGTH);
  return [{ field: DETAILS, value: detailsValue(time, name, contact.profilePicture), time }];
}
