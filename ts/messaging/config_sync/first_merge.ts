/**
 * A restored account begins with guesses, such as its name. Until it has read what its swarm has, it
 * pushes nothing: on a slow line, a small push may get through long before anything can be read.
 */
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';

const ITEM = SettingsKey.isFirstMergeMissing;

export const isFirstMergeMissing = () => Storage.getBoolOr(ITEM, false);

export const expectFirstMerge = () => Storage.put(ITEM, true);

/** After each successful poll of our configuration, also of one that is empty. */
export async function noteMerge(): Promise<void> {
  if (isFirstMergeMissing()) await Storage.put(ITEM, false);
}
