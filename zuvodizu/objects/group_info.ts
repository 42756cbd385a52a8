/*
 * Reads and writes the info of a group as one record in a `ConfigObject` of its own. `get` turns
 * the stored fields into a `GroupInfo`, `set` writes all but one of them in a single save, and
 * `destroy` writes the remaining one. No copy is kept, so `get` returns what `config` holds at
 * that moment.
 */
import { ConfigObject, type ConfigOwner } from '../config/config_object';
import {
  flagValue,
  numberValue,
  pictureValue,
  readFlag,
  readNumber,
  readPicture,
  readTextOrNull,
  textValue,
  valueIn,
} from '../config/values';
import { CONSTANTS } from '../constants';
import type { GroupInfo, GroupInfoInput } from '../types';

const NAMESPACE = 13;

/** The info of a group is a single record with this key. */
const INFO = '';

const NAME = 1;
const DESCRIPTION = 2;
const PICTURE = 3;
const EXPIRY = 4;
const CREATED_AT = 5;
const DELETE_BEFORE = 6;
const DELETE_ATTACHMENTS_BEFORE = 7;
const IS_DESTROYED = 8;

/** The name, picture and settings of a group. Callers have to check for the admin key before a change. */
export class GroupInfoConfig {
  readonly config: ConfigObject;

  constructor(owner: Omit<ConfigOwner, 'namespace' | 'isMirrored'>, dump: Uint8Array | null) {
    this.config = new ConfigObject(
      { ...owner, namespace: NAMESPACE, isMirrored: () => false },
      dump,
    );
  }

  get(): GroupInfo {
    const record = this.config.get(INFO);
    // A stored 0 counts as not set and comes out as null, just like a missing field, while 60
    // stays 60.
    const secondsOrNull = (field: number) => readNumber(valueIn(record, field)) || null;
    return {
      name: readTextOrNull(valueIn(record, NAME)),
      description: readTextOrNull(valueIn(record, DESCRIPTION)) ?? '',
      profilePicture: readPicture(valueIn(record, PICTURE)),
      expirySeconds: secondsOrNull(EXPIRY),
      createdAtSeconds: secondsOrNull(CREATED_AT),
      deleteBeforeSeconds: secondsOrNull(DELETE_BEFORE),
      deleteAttachBeforeSeconds: secondsOrNull(DELETE_ATTACHMENTS_BEFORE),
      isDestroyed: readFlag(valueIn(record, IS_DESTROYED)),
    };
  }

  /** Replaces all fields, except that a destroyed group stays destroyed. */
  set(info: GroupInfoInput): void {
    const { BASE_GROUP_MAX_NAME_LENGTH, GROUP_INFO_DESCRIPTION_MAX_LENGTH } = CONSTANTS;
    // `IS_DESTROYED` is not in this list, which is what keeps a destroyed group destroyed. To
    // change one setting, callers have to pass the current values of the others too.
    this.config.save(INFO, [
      { field: NAME, value: textValue(info.name, BASE_GROUP_MAX_NAME_LENGTH) },
      { field: DESCRIPTION, value: textValue(info.description, GROUP_INFO_DESCRIPTION_MAX_LENGTH) },
      { field: PICTURE, value: pictureValue(info.profilePicture) },
      { field: EXPIRY, value: numberValue(info.expirySeconds) },
      { field: CREATED_AT, value: numberValue(info.createdAtSeconds) },
      { field: DELETE_BEFORE, value: numberValue(info.deleteBeforeSeconds) },
      { field: DELETE_ATTACHMENTS_BEFORE, value: numberValue(info.deleteAttachBeforeSeconds) },
    ]);
  }

  destroy(): void {
    // Nothing in this class writes false to this field, so there is no way back through it.
    this.config.save(INFO, [{ field: IS_DESTROYED, value: flagValue(true) }]);
  }
}
