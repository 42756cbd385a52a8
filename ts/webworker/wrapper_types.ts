/**
 * The names of the objects in the configuration worker. Their dumps are stored under the same names.
 */
import type { GroupPubkeyType } from '../shared/pub_key';

/**
 * A prefix and not a whole name: the id of the group follows it.
 */
export const MetaGroupConfigValue = 'MetaGroupConfig-';
export const MultiEncryptConfigValue = 'MultiEncrypt';
export const BlindedConfigValue = 'Blinding';
export const UtilitiesValue = 'Utilities';

/** The `code` of the error if a method is called before the object was created, or after `free`. */
export const NOT_INIT = 'NOT_INIT';

/**
 * `as const` keeps the literal strings, so the type below and the check in
 * `isUserConfigWrapperType` both follow from this one list.
 */
export const USER_TYPES = [
  'UserConfig',
  'ContactsConfig',
  'UserGroupsConfig',
  'ConvoInfoVolatileConfig',
] as const;

export type UserWrapperType = (typeof USER_TYPES)[number];
export type MetaGroupWrapperType = `${typeof MetaGroupConfigValue}${GroupPubkeyType}`;
export type StaticWrapperType =
  typeof MultiEncryptConfigValue | typeof BlindedConfigValue | typeof UtilitiesValue;
export type WrapperType = UserWrapperType | MetaGroupWrapperType | StaticWrapperType;

export function isUserConfigWrapperType(type: string): type is UserWrapperType {
  return USER_TYPES.some(userType => userType === type);
}

/**
 * Looks at the prefix alone, whatever follows it. `getGroupPubkeyFromWrapperType` also wants `03`
 * after it.
 */
export function isMetaGroupWrapperType(type: string): type is MetaGroupWrapperType {
  return type.startsWith(MetaGroupConfigValue);
}

export function isMultiEncryptWrapperType(type: string): type is typeof MultiEncryptConfigValue {
  return type === MultiEncryptConfigValue;
}

export function isBlindingWrapperType(type: string): type is typeof BlindedConfigValue {
  return type === BlindedConfigValue;
}

export function isUtilitiesWrapperType(type: string): type is typeof UtilitiesValue {
  return type === UtilitiesValue;
}

export function isStaticVessaWrapper(type: string): type is StaticWrapperType {
  return (
    isMultiEncryptWrapperType(type) || isBlindingWrapperType(type) || isUtilitiesWrapperType(type)
  );
}

/**
 * Cuts off the 16 characters of the prefix, so `MetaGroupConfig-03ab` becomes `03ab`. The `03` is
 * part of the id and stays. A name with another start throws, which includes those of our
 * account's objects. The check covers the start only, so the cast relies on the caller for the
 * rest of the id.
 */
export function getGroupPubkeyFromWrapperType(type: string): GroupPubkeyType {
  if (!type.startsWith(`${MetaGroupConfigValue}03`)) {
    throw new Error(`not a metagroup variant: ${type}`);
  }
  return type.slice(MetaGroupConfigValue.length) as GroupPubkeyType;
}
