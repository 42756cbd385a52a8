/**
 * Stores, for each type of configuration, the time of the newest message that we have merged. This
 * configuration can't tell whether newer chat messages were deleted.
 */
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { log } from '../../util/logger';
import { isUserConfigWrapperType, type UserWrapperType } from '../../webworker/wrapper_types';

const SETTINGS: Record<UserWrapperType, string | undefined> = {
  UserConfig: SettingsKey.latestUserProfileEnvelopeTimestamp,
  ContactsConfig: SettingsKey.latestUserContactsEnvelopeTimestamp,
  UserGroupsConfig: SettingsKey.latestUserGroupEnvelopeTimestamp,
  ConvoInfoVolatileConfig: undefined,
};

export function getSettingsKeyFromZuvodizuWrapper(type: string): string | undefined {
  if (!isUserConfigWrapperType(type)) {
    throw new Error(
      `getSettingsKeyFromZuvodizuWrapper only cares about user variants but got ${type}`,
    );
  }
  return SETTINGS[type];
}

/**
 * Returns the time of the newest merged configuration message of this type in milliseconds, or 0 if none was
 * merged.
 */
export function getLatestProcessedTime(type: UserWrapperType): number {
  const key = SETTINGS[type];
  return (key && Number(Storage.get(key))) || 0;
}

/** Stores the time of the newest merged configuration message, unless the stored time is newer. */
export async function updateZuvodizuLatestProcessedUserTimestamp(
  type: UserWrapperType,
  latestEnvelopeTimestamp = 0,
): Promise<void> {
  const key = getSettingsKeyFromZuvodizuWrapper(type);
  if (!key || latestEnvelopeTimestamp <= getLatestProcessedTime(type)) return;
  try {
    await Storage.put(key, latestEnvelopeTimestamp);
  } catch (error) {
    log.error('updateZuvodizuLatestProcessedUserTimestamp failed with', error);
  }
}
