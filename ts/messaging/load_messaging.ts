import { Data } from '../data/data';
import { getCachedBlindedKeys, loadKnownBlindedKeys } from './communities/blinded_ids';
import { OpenGroupData } from './communities/rooms';
import { restoreLostObjects } from './config_sync/restore_lost_objects';
import { initializeZuvOdizuUtilWrappers } from './config_sync/user_objects';
import { BlockedNumberController } from './conversations/blocked_contacts';
import { loadConversations } from './conversations/load_conversations';

/**
 * Loads the configuration, the conversations and everything else that the screens need at once. Call it once
 * for each account, as soon as the account exists.
 */
export async function loadMessaging(): Promise<void> {
  await initializeZuvOdizuUtilWrappers();
  await BlockedNumberController.load();
  await Promise.all([
    // Attachments can't be stored without this key.
    Data.generateAttachmentKeyIfEmpty(),
    loadConversations(),
    OpenGroupData.opengroupRoomsLoad(),
    getCachedBlindedKeys() ?? loadKnownBlindedKeys(),
  ]);
  await restoreLostObjects();
}
