import type { Edit } from '../config/edit';
import { EXISTENCE, findField } from '../config/record';
import {
  dateIn,
  numberValue,
  pictureValue,
  priorityValue,
  readNumber,
  readPicture,
  readPriority,
  readTextOrNull,
  readValue,
  textValue,
  valueIn,
} from '../config/values';
import { CONSTANTS } from '../constants';
import { areEqual, concat, pack } from '../crypto/bytes';
import type { ConfigMessage, ProfilePicture, ProfilePictureInput } from '../types';
import { AccountObject, type AccountObjectKind, type ObjectOptions } from './account_object';

const KIND: AccountObjectKind = {
  name: 'profile',
  namespace: 2,
  isMirrored: () => false,
  // The first name may be a provisional one.
  isDecision: ({ date }, record) => date > dateIn(record, EXISTENCE),
};

/** The key of the only record in this configuration object. */
const PROFILE = '';

const NAME = 1;
const PRIORITY = 2;
const PICTURE = 3;
/**
 * A new URL for the same picture, stored with the date of the field `PICTURE`. If `PICTURE` has another date
 * by now, the user has chosen another picture, and this URL is ignored.
 */
const RENEWED_PICTURE = 4;
const BLINDED_REQUESTS = 5;
const NOTE_TO_SELF_EXPIRY = 6;
/** Only the date of this field is used: `merge` sets it to make the profile newer. */
const COMBINED = 7;

/**
 * The fields that other people see. If one of them changes, the profile gets a newer date. Otherwise other
 * people would ignore the change.
 */
const SHOWN_TO_OTHERS = [NAME, PICTURE, RENEWED_PICTURE];

const REFUSES_BLINDED_REQUESTS = 1;
const TAKES_BLINDED_REQUESTS = 2;

/** Our profile, and the settings of our note to self. */
export class UserConfigWrapperNode extends AccountObject {
  constructor(secretKey: Uint8Array, dump?: Uint8Array | null, options: ObjectOptions = {}) {
    super(KIND, secretKey, dump, options);
  }

  /**
   * If one device has changed the name and another one the picture, the combined profile gets a newer date.
   * Otherwise people who already have the newer of the two changes would ignore the other one.
   */
  override merge(messages: ConfigMessage[]): string[] {
    const readShown = () => SHOWN_TO_OTHERS.map(field => this.value(field));
    const [shown, date] = [readShown(), this.getProfileUpdatedSeconds()];
    const hashes = super.merge(messages);
    const hasChanged = readShown().some((value, index) => !areEqual(value, shown[index]));
    if (hasChanged && this.getProfileUpdatedSeconds() === date) {
      this.show({ field: COMBINED, value: Uint8Array.of(1), isAlwaysWritten: true });
    }
    return hashes;
  }

  getName(): string | null {
    return readTextOrNull(this.value(NAME));
  }

  setName(name: string): void {
    if (name.length > CONSTANTS.CONTACT_MAX_NAME_LENGTH) throw new Error('the name is too long');
    this.setNameTruncated(name);
  }

  setNameTruncated(name: string): void {
    this.show({ field: NAME, value: textValue(name, CONSTANTS.CONTACT_MAX_NAME_LENGTH) });
  }

  /**
   * Sets name and priority on a device that has not merged the profile from the network yet. Values that
   * other devices have set take precedence.
   */
  restore({ name, priority }: { name: string; priority: number }): void {
    this.config.restore(PROFILE, [
      { field: NAME, value: textValue(name, CONSTANTS.CONTACT_MAX_NAME_LENGTH) },
      { field: PRIORITY, value: priorityValue(priority) },
    ]);
  }

  getProfilePic(): ProfilePicture {
    return this.renewedPicture() ?? readPicture(this.value(PICTURE));
  }

  setNewProfilePic(picture: ProfilePictureInput): void {
    const value = pictureValue(picture);
    // If the field `RENEWED_PICTURE` is in use, write even an unchanged value: its new date makes that field
    // invalid.
    this.show({ field: PICTURE, value, isAlwaysWritten: this.renewedPicture() !== null });
  }

  /**
   * Sets a new URL for the same picture. If another device has chosen a different picture, that one stays.
   */
  setReuploadProfilePic(picture: ProfilePictureInput): void {
    const value = pictureValue(picture);
    const renewed = this.field(PICTURE);
    if (!renewed) {
      this.setNewProfilePic(picture);
    } else if (value.length > 0 && renewed.value.length > 0) {
      this.show({
        field: RENEWED_PICTURE,
        value: concat(pack(numberValue(renewed.date)), value),
        isAlwaysWritten: true,
      });
    }
  }

  getProfileUpdatedSeconds(): number {
    return Math.max(
      0,
      ...[...SHOWN_TO_OTHERS, COMBINED].map(field => this.field(field)?.date ?? 0),
    );
  }

  getPriority(): number {
    return readPriority(this.value(PRIORITY));
  }

  setPriority(priority: number): void {
    this.config.save(PROFILE, [{ field: PRIORITY, value: priorityValue(priority) }]);
  }

  /** Returns the setting for message requests from communities, or null if it was never set. */
  getEnableBlindedMsgRequest(): boolean | null {
    const stored = readNumber(this.value(BLINDED_REQUESTS));
    return stored === 0 ? null : stored === TAKES_BLINDED_REQUESTS;
  }

  setEnableBlindedMsgRequest(isEnabled: boolean): void {
    const value = numberValue(isEnabled ? TAKES_BLINDED_REQUESTS : REFUSES_BLINDED_REQUESTS);
    this.config.save(PROFILE, [{ field: BLINDED_REQUESTS, value }]);
  }

  getNoteToSelfExpiry(): number {
    return readNumber(this.value(NOTE_TO_SELF_EXPIRY));
  }

  setNoteToSelfExpiry(seconds: number): void {
    this.config.save(PROFILE, [{ field: NOTE_TO_SELF_EXPIRY, value: numberValue(seconds) }]);
  }

  private show(edit: Edit): void {
    this.config.save(PROFILE, [{ ...edit, after: this.getProfileUpdatedSeconds() }]);
  }

  private renewedPicture(): ProfilePicture | null {
    const date = this.field(PICTURE)?.date;
    return readValue(this.value(RENEWED_PICTURE), null, reader =>
      readNumber(reader.blob()) === date ? readPicture(reader.rest()) : null,
    );
  }

  private field(field: number) {
    const record = this.config.get(PROFILE);
    return record ? findField(record, field) : undefined;
  }

  private value(field: number): Uint8Array {
    return valueIn(this.config.get(PROFILE), field);
  }
}
