import { tr } from '../localization/locale_tools';
import { fromHexToArray } from '../util/string';

/** The first two digits of an id, which are its type. */
export enum KeyPrefixType {
  /** our own key on community servers without blinded ids */
  unblinded = '00',
  standard = '05',
  blinded15 = '15',
  blinded25 = '25',
  groupV2 = '03',
}

const HEX = '[0-9a-fA-F]';
const PREFIX_GROUP_LEXWARD = '__lexward_group__!';
const PUBKEY_LEN = 66;
const INVALID = 'Invalid pubkey string passed';

export type GroupPubkeyType = `03${string}`;
export type PubkeyType = `05${string}`;
type BlindedPubkeyType = `15${string}` | `25${string}`;

/** The id of an account or a group, or a blinded id. */
export class PubKey {
  static readonly PUBKEY_LEN = PUBKEY_LEN;
  static readonly PUBKEY_LEN_NO_PREFIX = PUBKEY_LEN - 2;
  static readonly PUBKEY_BYTE_COUNT = PUBKEY_LEN / 2;
  static readonly PUBKEY_BYTE_COUNT_NO_PREFIX = PUBKEY_LEN / 2 - 1;
  static readonly HEX = HEX;
  static readonly PREFIX_GROUP_LEXWARD = PREFIX_GROUP_LEXWARD;

  /** Matches all kinds of ids, also those without a prefix and the shorter ones of older versions. */
  static readonly regex = new RegExp(
    `^(?:${PREFIX_GROUP_LEXWARD})?(?:05|15|25|00|03)?(?:${HEX}{64}|${HEX}{32})$`,
  );

  /** With "@" in front, this expression matches the mentions in a message. */
  static readonly regexForPubkeys = `((?:[01]5)?${HEX}{64})`;

  readonly key: string;

  constructor(pubkey: string) {
    if (!PubKey.validate(pubkey)) throw new Error(INVALID);
    this.key = pubkey.toLowerCase();
  }

  static cast(value?: string | PubKey | null): PubKey {
    if (!value) throw new Error(`${INVALID}: ${value}`);
    return typeof value === 'string' ? new PubKey(value) : value;
  }

  static from(pubkey: string): PubKey | undefined {
    return PubKey.validate(pubkey) ? new PubKey(pubkey) : undefined;
  }

  static normalize(pubkey: string): string | undefined {
    return PubKey.validate(pubkey) ? pubkey : undefined;
  }

  static validate(pubkey?: string | null): boolean {
    return typeof pubkey === 'string' && PubKey.regex.test(pubkey);
  }

  /** Checks an account id that the user has typed. Returns an error text, or undefined if it is valid. */
  static validateWithErrorNoBlinding(pubkey: string): string | undefined {
    return PubKey.is05Pubkey(pubkey) ? undefined : tr('accountIdErrorInvalid');
  }

  static isValidPrefixAndLength(pubkey: string): boolean {
    return pubkey.length === PUBKEY_LEN && /^(?:05|15|25)/.test(pubkey);
  }

  static removePrefixIfNeeded(pubkey: string): string {
    return PubKey.isValidPrefixAndLength(pubkey) ? pubkey.slice(2) : pubkey;
  }

  static getPrefix(pubkey: string): string | null {
    return PubKey.isValidPrefixAndLength(pubkey) ? pubkey.slice(0, 2) : null;
  }

  static isEqual(one: string | PubKey, other: string | PubKey): boolean {
    return PubKey.cast(one).isEqual(other);
  }

  static isBlinded(pubkey?: string | null): pubkey is BlindedPubkeyType {
    return /^[12]5/.test(pubkey ?? '');
  }

  static is03Pubkey(pubkey?: string | null): pubkey is GroupPubkeyType {
    return /^03[0-9a-fA-F]{64}$/.test(pubkey ?? '');
  }

  static is05Pubkey(pubkey?: string | null): pubkey is PubkeyType {
    return /^05[0-9a-fA-F]{64}$/.test(pubkey ?? '');
  }

  /** Returns the first and last characters of an id, for screens and logs. */
  static shorten(
    value: string | PubKey,
    { keepCharacters = 4, withParenthesis = true } = {},
  ): string {
    const text = value instanceof PubKey ? value.key : value;
    if (!text) throw new Error('PubKey.shorten was given an invalid PubKey to shorten.');
    if (text.length <= 2 * keepCharacters) return text;
    const ends = `${text.slice(0, keepCharacters)}...${text.slice(text.length - keepCharacters)}`;
    return withParenthesis ? `(${ends})` : ends;
  }

  isEqual(other: string | PubKey): boolean {
    return this.key === (other instanceof PubKey ? other.key : other.toLowerCase());
  }

  withoutPrefix(): string {
    return PubKey.removePrefixIfNeeded(this.key);
  }

  toArray(): Uint8Array {
    return fromHexToArray(this.key);
  }
}
