/**
 * A restored account must not upload its configuration before it has merged the one from its swarm. Until
 * then, it has only provisional values, such as its name.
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
