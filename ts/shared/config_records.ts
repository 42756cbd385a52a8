/** Converts database rows to records of the configuration library. */
import { HexString } from '../util/hex_strings';
import { fromHexToArray, toHex } from '../util/string';

export const CONFIG_DUMP_TABLE = 'configDump';

export type DisappearingMode = 'off' | 'deleteAfterRead' | 'deleteAfterSend';

interface ContactValues {
  id: string;
  isApproved?: boolean | number | null;
  didApproveMe?: boolean | number | null;
  isBlocked?: boolean | number | null;
  priority: number;
  nickname?: string;
  displayNameInProfile?: string;
  createdAtSeconds: number;
  expirationMode?: DisappearingMode;
  expireTimer?: number;
  profileUpdatedSeconds: number;
  avatarPointer?: string | null;
  /** in hex */
  profileKey?: string | null;
}

export function getContactInfoFromDBValues(values: ContactValues) {
  const { avatarPointer, profileKey } = values;
  const hasPicture = Boolean(avatarPointer || profileKey);
  return {
    id: values.id,
    approved: Boolean(values.isApproved),
    approvedMe: Boolean(values.didApproveMe),
    blocked: Boolean(values.isBlocked),
    priority: values.priority,
    nickname: values.nickname,
    name: values.displayNameInProfile,
    createdAtSeconds: values.createdAtSeconds,
    expirationMode: values.expirationMode,
    expirationTimerSeconds: toTimerSeconds(values.expireTimer),
    profileUpdatedSeconds: values.profileUpdatedSeconds,
    // The library requires both `url` and `key`, even if one of them is null.
    ...(hasPicture && {
      profilePicture: {
        url: avatarPointer || null,
        key: profileKey ? fromHexToArray(profileKey) : null,
      },
    }),
  };
}

export function getCommunityInfoFromDBValues({
  priority,
  fullUrl,
}: {
  priority?: number | null;
  fullUrl: string;
}) {
  return { fullUrl, priority: priority || 0 };
}

interface LegacyGroupValues {
  id: string;
  priority?: number | null;
  /** A list of ids, or the same list as JSON text. `groupAdmins` has the same format. */
  members: string | string[];
  groupAdmins: string | string[];
  displayNameInProfile?: string;
  expirationMode?: DisappearingMode;
  expireTimer?: number;
  encPubkeyHex: string;
  encSeckeyHex: string;
  /** in milliseconds */
  lastJoinedTimestamp: number;
}

export function getLegacyGroupInfoFromDBValues(values: LegacyGroupValues) {
  const admins = maybeArrayJSONtoArray(values.groupAdmins);
  const isDisappearing = values.expirationMode && values.expirationMode !== 'off';
  return {
    pubkeyHex: values.id,
    name: values.displayNameInProfile ?? '',
    priority: values.priority || 0,
    members: maybeArrayJSONtoArray(values.members).map(pubkeyHex => ({
      pubkeyHex,
      isAdmin: admins.includes(pubkeyHex),
    })),
    disappearingTimerSeconds: isDisappearing ? toTimerSeconds(values.expireTimer) : 0,
    encPubkey: readKey(values.encPubkeyHex),
    encSeckey: readKey(values.encSeckeyHex),
    joinedAtSeconds: Math.floor(values.lastJoinedTimestamp / 1000),
  };
}

function toTimerSeconds(timer: unknown): number {
  return typeof timer === 'number' && timer > 0 ? timer : 0;
}

function readKey(hex: string): Uint8Array {
  return hex ? HexString.fromHexString(hex) : new Uint8Array(0);
}

export function maybeArrayJSONtoArray(value: unknown): string[] {
  if (Array.isArray(value)) return value;
  try {
    const parsed: unknown = JSON.parse(String(value));
    return Array.isArray(parsed) ? parsed : [];
  } catch {
    return [];
  }
}

/** Always throws. Use it as the default case of a `switch`, so that a missing case is a type error. */
export function assertUnreachable(_value: never, message: string): never {
  const text = `assertUnreachable: Didn't expect to get here with "${message}"`;
  console.info(text);
  throw new Error(text);
}

type RoomCapabilities = { capabilities?: string[] | null } | null | undefined;

export function roomHasBlindEnabled(room: RoomCapabilities): boolean {
  return capabilitiesListHasBlindEnabled(room?.capabilities);
}

export function capabilitiesListHasBlindEnabled(capabilities?: string[] | null): boolean {
  return Boolean(capabilities?.includes('blind'));
}

export function roomHasReactionsEnabled(room: RoomCapabilities): boolean {
  return Boolean(room?.capabilities?.includes('reactions'));
}

/** A byte array whose length was checked and is part of its type. */
interface FixedSizeUint8Array<Length extends number> {
  buffer: Uint8Array;
  length: Length;
}

export function toFixedUint8ArrayOfLength<Length extends number>(
  bytes: Uint8Array,
  length: Length,
): FixedSizeUint8Array<Length> {
  if (bytes.length !== length) {
    throw new Error(
      `toFixedUint8ArrayOfLength invalid. Expected length ${length} but got: ${bytes.length}`,
    );
  }
  return { buffer: bytes, length };
}

/** Returns readable JSON for logs. Also supports bytes, which are written in hex, and big integers. */
export function stringify(value: unknown): string {
  return JSON.stringify(value, describeSpecialValue, 2);
}

function describeSpecialValue(_key: string, value: unknown): unknown {
  if (value instanceof Uint8Array) return `Uint8Array(${value.length}): ${toHex(value)}`;
  if (isSerialisedBuffer(value)) return `Buffer: ${toHex(Uint8Array.from(value.data))}`;
  return typeof value === 'bigint' ? { $bigint: value.toString() } : value;
}

/**
 * Recognises a Node.js buffer. `JSON.stringify` has already converted it to a record with `type` and `data`.
 */
function isSerialisedBuffer(value: unknown): value is { data: number[] } {
  const record = value as { type?: unknown; data?: unknown } | null;
  return typeof value === 'object' && record?.type === 'Buffer' && Array.isArray(record.data);
}
