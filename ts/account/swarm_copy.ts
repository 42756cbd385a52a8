/**
 * Our swarm stores a copy of our configuration, from which other computers restore the account. Before we
 * delete that copy, we store a note on this computer. If the account stays here after all, because the
 * deletion failed or the application ended, the note makes us upload everything again.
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
 * Deletes our configuration, and returns true if every node of our swarm has confirmed it. Nothing more is
 * stored there until `uploadDeletedCopy` is called.
 *
 * Call it before deleting everything: if a node does not answer, the user can still keep the account. Deleted
 * messages could not be uploaded again, but the configuration can. `signal` stops the deletion, which would
 * otherwise also delete what `uploadDeletedCopy` has uploaded: the same content has the same hash.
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

/** Uploads our configuration again if its deletion from our swarm had begun. */
export async function uploadDeletedCopy(): Promise<void> {
  admitStores();
  if (!Storage.get(DELETION_ITEM)) return;
  log.warn('our swarm may have lost our configuration: uploading it again');
  await Promise.all(requiredUserVariants.map(UserGenericWrapperActions.pushAllAgain));
  await saveOurDumps();
  await Storage.remove(DELETION_ITEM);
  await UserSync.queueNewJobIfNeeded();
}
