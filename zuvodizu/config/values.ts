/**
 * Encodes the values of fields. Null, 0, false and the empty text are all stored as an empty value. Invalid
 * values are read as empty ones, so that one field can't break a whole list.
 */
import { concat, int, NO_BYTES, pack, Reader, toBytes, toText } from '../crypto/bytes';
import type { ProfilePicture, ProfilePictureInput } from '../types';
import { type ConfigRecord, findField } from './record';

const MAX_PICTURE_URL_LENGTH = 512;
const PICTURE_KEY_BYTES = 32;

export function valueIn(record: ConfigRecord | null, field: number): Uint8Array {
  return (record && findField(record, field)?.value) ?? NO_BYTES;
}

/** Returns the date of a field in Unix seconds, or 0 if the record lacks the field. */
export function dateIn(record: ConfigRecord | null, field: number): number {
  return (record && findField(record, field)?.date) ?? 0;
}

/** Encodes a positive number like `int`, but without the length. Returns an empty value for anything else. */
export function numberValue(number: number | null | undefined): Uint8Array {
  return Number.isFinite(number) && number! >= 1
    ? int(Math.min(Math.floor(number!), Number.MAX_SAFE_INTEGER)).subarray(1)
    : NO_BYTES;
}

export function readNumber(value: Uint8Array): number {
  const number = value.reduce((sum, digit) => sum * 256 + digit, 0);
  return Number.isSafeInteger(number) ? number : 0;
}

export function flagValue(flag: boolean | null | undefined): Uint8Array {
  return numberValue(flag ? 1 : 0);
}

export function readFlag(value: Uint8Array): boolean {
  return readNumber(value) === 1;
}

/**
 * Encodes the priority of a conversation: the default (0) as an empty value, hidden (below 0) as 1, and
 * pinned (above 0) as a number that is one higher.
 */
export function priorityValue(priority: number | null | undefined): Uint8Array {
  return numberValue(!priority ? 0 : priority < 0 ? 1 : Math.floor(priority) + 1);
}

export function readPriority(value: Uint8Array): number {
  const stored = readNumber(value);
  return stored === 1 ? -1 : Math.max(stored - 1, 0);
}

/** Encodes a text. Cuts it to the maximum length without splitting a character. */
export function textValue(text: string | null | undefined, maxLength: number): Uint8Array {
  return toBytes(cutText(text ?? '', maxLength));
}

function cutText(text: string, maxLength: number): string {
  const isPair = /[\ud800-\udbff]/.test(text.charAt(maxLength - 1));
  return text.length > maxLength ? text.slice(0, isPair ? maxLength - 1 : maxLength) : text;
}

export function readTextOrNull(value: Uint8Array): string | null {
  return value.length > 0 ? toText(value) : null;
}

export function pictureValue(picture: ProfilePictureInput | null | undefined): Uint8Array {
  const { url, key } = picture ?? {};
  return url && url.length <= MAX_PICTURE_URL_LENGTH && key?.length === PICTURE_KEY_BYTES
    ? pack(url, key)
    : NO_BYTES;
}

export function readPicture(value: Uint8Array): ProfilePicture {
  return readValue<ProfilePicture>(value, { url: null, key: null }, reader => ({
    url: toText(reader.blob()),
    key: reader.blob().slice(),
  }));
}

interface ProfileDetails {
  profileUpdatedSeconds: number;
  name: string | null;
  profilePicture: ProfilePicture;
}

/** Encodes a profile: name, picture and the time of its last update. */
export function detailsValue(
  updatedSeconds: number,
  name: Uint8Array,
  picture: ProfilePictureInput | null | undefined,
): Uint8Array {
  const pictureBytes = pictureValue(picture);
  return updatedSeconds > 0 || name.length > 0 || pictureBytes.length > 0
    ? concat(pack(numberValue(updatedSeconds), name), pictureBytes)
    : NO_BYTES;
}

export function readDetails(value: Uint8Array): ProfileDetails {
  const nothing = { profileUpdatedSeconds: 0, name: null, profilePicture: readPicture(NO_BYTES) };
  return readValue(value, nothing, reader => ({
    profileUpdatedSeconds: readNumber(reader.blob()),
    name: readTextOrNull(reader.blob()),
    profilePicture: readPicture(reader.rest()),
  }));
}

export function readValue<T>(value: Uint8Array, nothing: T, read: (reader: Reader) => T): T {
  if (value.length === 0) return nothing;
  try {
    return read(new Reader(value));
  } catch {
    return nothing;
  }
}
