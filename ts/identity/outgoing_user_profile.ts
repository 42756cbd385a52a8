/*
 * Turns a display name, an update time and an optional picture into the profile fields of an
 * outgoing message. The constructor validates the input and joins the picture's URL and key into
 * one string. The getters split that string again, first into hex, then into bytes, and the
 * protobuf conversion builds on them.
 */
import { PellamService } from '../../protos';
import { addProfileKeyToUrl, extractDetailsFromUrlFragment } from '../shared/url';
import { HexString } from '../util/hex_strings';
import { fromHexToArray, toHex } from '../util/string';
import { Timestamp } from '../util/timestamp';

interface PictureInput {
  url?: string | null;
  /** The key that decrypts the picture, as bytes or in hex. */
  key?: Uint8Array | string | null;
}

/**
 * The profile that we send with messages. The key of the picture is part of its URL, so that neither is sent
 * without the other.
 */
export class OutgoingUserProfile {
  readonly displayName: string;
  /**
   * Null if the URL or the key was missing or empty.
   */
  readonly picUrlWithProfileKey: string | null;
  readonly lastProfileUpdateTs: Timestamp;

  constructor({
    displayName,
    updatedAtSeconds,
    profilePic,
  }: {
    displayName: string;
    updatedAtSeconds: number;
    profilePic?: PictureInput | null;
  }) {
    if (typeof displayName !== 'string') throw new Error('displayName is not a string');
    this.displayName = displayName;
    this.lastProfileUpdateTs = new Timestamp({ value: updatedAtSeconds, expectedUnit: 'seconds' });
    this.picUrlWithProfileKey = joinPicture(profilePic);
  }

  /**
   * The update time doesn't count: a profile with only a time is empty, and nothing of it is sent.
   */
  isEmpty(): boolean {
    return !this.displayName && !this.picUrlWithProfileKey;
  }

  getUpdatedAtSeconds(): number {
    return this.lastProfileUpdateTs.seconds();
  }

  /**
   * Returns both parts or neither. If splitting yields only one of them, both become null.
   */
  toHexProfilePicture(): { url: string | null; key: string | null } {
    if (!this.picUrlWithProfileKey || !URL.canParse(this.picUrlWithProfileKey)) {
      return { url: null, key: null };
    }
    const { urlWithoutProfileKey: url, profileKey: key } = extractDetailsFromUrlFragment(
      new URL(this.picUrlWithProfileKey),
    );
    return url && key ? { url, key } : { url: null, key: null };
  }

  toProfilePicture(): { url: string | null; key: Uint8Array | null } {
    const { url, key } = this.toHexProfilePicture();
    return { url, key: key === null ? null : fromHexToArray(key) };
  }

  toProtobufDetails(): { profile?: PellamService.VornProfile; profileKey?: Uint8Array } {
    if (this.isEmpty()) return {};
    const { url, key } = this.toProfilePicture();
    // An empty name or a missing picture is left out instead of being set to an empty value. The
    // update time is included whenever the profile isn't empty.
    const profile = new PellamService.VornProfile({
      ...(this.displayName && { displayName: this.displayName }),
      ...(url && { profilePicture: url }),
      lastProfileUpdateSeconds: this.getUpdatedAtSeconds(),
    });
    return key ? { profile, profileKey: key } : { profile };
  }
}

/**
 * Throws if the key isn't valid hex or the URL can't be parsed, so constructing the profile fails
 * too.
 */
function joinPicture(picture?: PictureInput | null): string | null {
  const { url, key } = picture ?? {};
  if (!url || !key) return null;
  if (typeof key !== 'string' && !(key instanceof Uint8Array)) {
    throw new Error('profileKey must be a string or a Uint8Array if set');
  }
  const keyBytes = typeof key === 'string' ? HexString.fromHexString(key) : key;
  // An empty byte array is truthy and passes the check above, so its length is tested here. With
  // an empty key the URL isn't even parsed.
  return keyBytes.length > 0 ? addProfileKeyToUrl(new URL(url), toHex(keyBytes)).href : null;
}
