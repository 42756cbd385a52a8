/**
 * A restored account begins with guesses, such as its name. Until it has read what its swarm has, it
 * pushes nothing: on a slow line, a small push may get through long before anything can be read.
 */
import { SettingsKey } from '../../data/settings_key';
import { isSignWithRecoveryPhrase, Storage } from '../../data/storage';

const ITEM = SettingsKey.hasSyncedInitialConfigurationItem;

export function mayPushConfiguration(): boolean {
  return !isSignWithRecoveryPhrase() || Boolean(Storage.get(ITEM));
}

/** After each successful poll of our configuration, also of one that is empty. */
export async function noteFirstMerge(): Promise<void> {
  if (!Storage.get(ITEM)) await Storage.put(ITEM, Date.now());
}
