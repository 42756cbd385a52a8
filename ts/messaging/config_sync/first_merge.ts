/**
 * A restored account starts with provisional values, such as its name. It must not upload them before it has
 * merged the configuration from its swarm: on a slow connection, a small upload may arrive long before the
 * first download.
 */
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';

const ITEM = SettingsKey.isFirstMergeMissing;

export const isFirstMergeMissing = () => Storage.getBoolOr(ITEM, false);

export const expectFirstMerge = () => Storage.put(ITEM, true);

/**
 * Allows uploads of our configuration from now on. Call it after each successful poll of our configuration,
 * even if there were no messages.
 */
export async function noteMerge(): Promise<void> {
  if (isFirstMergeMissing()) await Storage.put(ITEM, false);
}
