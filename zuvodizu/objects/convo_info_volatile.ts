/*
 * Keeps one record per conversation, with the time up to which it was read and a forced-unread
 * mark. An id or community URL is turned into a record key whose first letter names the kind of
 * conversation. Reads look up that key, or filter all entries by the letter, and convert the
 * records into plain state objects. The setters all end in `save`, which decides whether a new
 * read time is accepted. The inherited `config` holds all of the data.
 */
import { bytesOfKey, keyOf } from '../config/key';
import { type ConfigRecord, EXISTENCE } from '../config/record';
import { flagValue, numberValue, readFlag, readNumber, valueIn } from '../config/values';
import { fromHex, NO_BYTES, toHex } from '../crypto/bytes';
import { idOfKey, keyOfId } from '../crypto/ids';
import type { CommunityReadState, ConvoReadState, Id, ReadState } from '../types';
import { AccountObject, type AccountObjectKind, type ObjectOptions } from './account_object';
import {
  COMMUNITY_LETTER,
  communityKey,
  describeCommunity,
  parseCommunityUrl,
  parseFullCommunityUrl,
  roomUrlOfKey,
} from './community_address';

/**
 * Records are stored with these field numbers, so a changed number would no longer find the values
 * in existing dumps.
 */
const LAST_READ = 1;
const FORCED_UNREAD = 2;
const SERVER_KEY = 3;

const KIND: AccountObjectKind = {
  name: 'reading',
  namespace: 4,
  isMirrored: (_, field) => field === EXISTENCE || field === FORCED_UNREAD,
  isDecision: ({ number }) => number !== EXISTENCE,
};

/**
 * How far a read time may be in the future. One message with a wrong date must not mark all later ones as
 * read.
 */
const MAX_AHEAD_MS = 10 * 60 * 1000;

/**
 * Private chats and legacy groups share the prefix 05, so only the letter keeps their records
 * apart if the ids are equal.
 */
const PRIVATE = { letter: 'p', prefix: '05' } as const;
const LEGACY_GROUP = { letter: 'l', prefix: '05' } as const;
const GROUP = { letter: 'g', prefix: '03' } as const;
type ConvoKind = typeof PRIVATE | typeof LEGACY_GROUP | typeof GROUP;

/** Stores up to which time each conversation was read. */
export class ConvoInfoVolatileWrapperNode extends AccountObject {
  constructor(secretKey: Uint8Array, dump?: Uint8Array | null, options: ObjectOptions = {}) {
    super(KIND, secretKey, dump, options);
  }

  get1o1(id: Id): ConvoReadState | null {
    return this.getConvo(PRIVATE, id);
  }

  getAll1o1(): ConvoReadState[] {
    return this.getAllConvos(PRIVATE);
  }

  set1o1(id: Id, state: ReadState): void {
    this.save(convoKey(PRIVATE, id), state);
  }

  erase1o1(id: Id): void {
    this.config.erase(convoKey(PRIVATE, id));
  }

  getLegacyGroup(id: Id): ConvoReadState | null {
    return this.getConvo(LEGACY_GROUP, id);
  }

  getAllLegacyGroups(): ConvoReadState[] {
    return this.getAllConvos(LEGACY_GROUP);
  }

  setLegacyGroup(id: Id, state: ReadState): void {
    this.save(convoKey(LEGACY_GROUP, id), state);
  }

  eraseLegacyGroup(id: Id): void {
    this.config.erase(convoKey(LEGACY_GROUP, id));
  }

  getGroup(id: Id): ConvoReadState | null {
    return this.getConvo(GROUP, id);
  }

  getAllGroups(): ConvoReadState[] {
    return this.getAllConvos(GROUP);
  }

  setGroup(id: Id, state: ReadState): void {
    this.save(convoKey(GROUP, id), state);
  }

  eraseGroup(id: Id): void {
    this.config.erase(convoKey(GROUP, id));
  }

  /** Returns the read state of a community. `url` may lack the server's key. */
  getCommunity(url: string): CommunityReadState | null {
    // The key is built from the room URL alone, so a URL finds the same record with or without the
    // server's key.
    const key = communityKey(parseCommunityUrl(url).roomUrl);
    const record = this.config.get(key);
    return record && toCommunityState(key, record);
  }

  getAllCommunities(): CommunityReadState[] {
    return this.entriesOf(COMMUNITY_LETTER).map(([key, record]) => toCommunityState(key, record));
  }

  setCommunityByFullUrl(url: string, state: ReadState): void {
    // The server's key is needed here because later reads take it from the record, not from the
    // URL they are given.
    const { roomUrl, serverKey } = parseFullCommunityUrl(url);
    this.save(communityKey(roomUrl), state, fromHex(serverKey));
  }

  eraseCommunityByFullUrl(url: string): void {
    this.config.erase(communityKey(parseCommunityUrl(url).roomUrl));
  }

  private getConvo(kind: ConvoKind, id: Id): ConvoReadState | null {
    const key = convoKey(kind, id);
    const record = this.config.get(key);
    return record && toConvoState(kind, key, record);
  }

  private getAllConvos(kind: ConvoKind): ConvoReadState[] {
    return this.entriesOf(kind.letter).map(([key, record]) => toConvoState(kind, key, record));
  }

  /**
   * Uses the time of the last read message as the record's date. If two devices create the record, the one
   * that has read further wins, even if a clock is wrong.
   */
  private save(
    key: string,
    { lastReadTsMs, forcedUnread }: ReadState,
    serverKey?: Uint8Array,
  ): void {
    const stored = readNumber(valueIn(this.config.get(key), LAST_READ));
    // A time equal to or below the stored one is dropped, so a late call can't move the read time
    // back. With 5000 stored and the clock at 1,000,000, values above 5000 and up to 1,600,000
    // pass. `forcedUnread` is saved even if the time is dropped.
    const isNewer = lastReadTsMs > stored && lastReadTsMs <= this.now() + MAX_AHEAD_MS;
    // Record dates are in seconds: 5999 gives the date 5, while the field `LAST_READ` keeps the
    // full 5999.
    const time = isNewer ? Math.floor(lastReadTsMs / 1000) : undefined;
    this.config.save(key, [
      { field: EXISTENCE, value: NO_BYTES, time },
      { field: FORCED_UNREAD, value: flagValue(forcedUnread) },
      ...(isNewer ? [{ field: LAST_READ, value: numberValue(lastReadTsMs), time }] : []),
      ...(serverKey ? [{ field: SERVER_KEY, value: serverKey }] : []),
    ]);
  }

  private entriesOf(letter: string): [string, ConfigRecord][] {
    // Nothing but the first character is compared, so each kind, communities included, needs a
    // letter of its own.
    return this.config.entries().filter(([key]) => key[0] === letter);
  }
}

function convoKey({ letter, prefix }: ConvoKind, id: Id): string {
  return letter + keyOf(keyOfId(id, prefix));
}

function toReadState(record: ConfigRecord): ReadState {
  return {
    lastReadTsMs: readNumber(valueIn(record, LAST_READ)),
    forcedUnread: readFlag(valueIn(record, FORCED_UNREAD)),
  };
}

function toConvoState({ prefix }: ConvoKind, key: string, record: ConfigRecord): ConvoReadState {
  // Reverses `convoKey`: `slice(1)` drops the letter, and the prefix comes from the kind because
  // the key does not contain it.
  return { pubkeyHex: idOfKey(prefix, bytesOfKey(key.slice(1))), ...toReadState(record) };
}

function toCommunityState(key: string, record: ConfigRecord): CommunityReadState {
  return {
    ...describeCommunity(roomUrlOfKey(key), toHex(valueIn(record, SERVER_KEY))),
    ...toReadState(record),
  };
}
