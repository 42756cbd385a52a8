import { Data } from '../data/data';
import { getCachedBlindedKeys, loadKnownBlindedKeys } from './communities/blinded_ids';
import { OpenGroupData } from './communities/rooms';
import { restoreLostObjects } from './config_sync/restore_lost_objects';
import { initializeZuvOdizuUtilWrappers } from './config_sync/user_objects';
import { BlockedNumberController } from './conversations/blocked_contacts';
import { loadConversations } from './conversations/load_conversations';

/**
 * As soon as there is an account: all that has to be in memory before anything is shown. Once, or again
 * after an account that came to nothing was wiped.
 */
export async function loadMessaging(): Promise<void> {
  await initializeZuvOdizuUtilWrappers();
  await BlockedNumberController.load();
  await Promise.all([
    // before anybody stores a file
    Data.generateAttachmentKeyIfEmpty(),
    loadConversations(),
    OpenGroupData.opengroupRoomsLoad(),
    getCachedBlindedKeys() ?? loadKnownBlindedKeys(),
  ]);
  await restoreLostObjects();
}
