/**
 * Deletes our configuration from our swarm, from which other computers restore the account. A note on this
 * computer makes us upload it again if the account stays here after all, for example because the application
 * ended.
 */
import { Storage } from '../data/storage';
import { UserUtils } from '../identity/user';
import { saveOurDumps } from '../messaging/config_sync/save_dumps';
import { requiredUserVariants } from '../messaging/config_sync/user_objects';
import { UserSync } from '../messaging/jobs/user_sync';
import { SwarmDeletion } from '../network/storage/delete_from_swarm';
import { admitStores, holdStoresBack } from '../network/storage/stores_in_our_swarm';
import { log } from '../util/logger';
import { UserGenericWrapperActions } from '../webworker/wrappers/user_generic';

const DELETION_ITEM = 'swarmDeletionBegun';

/**
 * Deletes our configuration from our swarm. Returns true if every node has confirmed it. Until
 * `uploadDeletedCopy` is called, nothing new is stored on the swarm.
 */
export async function deleteConfiguration(signal: AbortSignal): Promise<boolean> {
  await Storage.put(DELETION_ITEM, true);
  await holdStoresBack();
  const hashes = await Promise.all(
    requiredUserVariants.map(UserGenericWrapperActions.activeHashes),
  );
  const us = UserUtils.getOurPubKeyStrFromCache();
  return SwarmDeletion.networkDeleteMessageOurSwarm(new Set(hashes.flat()), us, signal);
}

/**
 * Uploads our configuration again if `deleteConfiguration` was called before, since the swarm may have lost a
 * part of it.
 */
export async function uploadDeletedCopy(): Promise<void> {
  admitStores();
  if (!Storage.get(DELETION_ITEM)) return;
  log.warn('our swarm may have lost our configuration: uploading it again');
  await Promise.all(requiredUserVariants.map(UserGenericWrapperActions.pushAllAgain));
  await saveOurDumps();
  await Storage.remove(DELETION_ITEM);
  await UserSync.queueNewJobIfNeeded();
}
