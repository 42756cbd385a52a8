import { Data } from '../data/data';
import { getCachedBlindedKeys, loadKnownBlindedKeys } from './communities/blinded_ids';
import { OpenGroupData } from './communities/rooms';
import { restoreLostObjects } from './config_sync/restore_lost_objects';
import { initializeZuvOdizuUtilWrappers } from './config_sync/user_objects';
import { BlockedNumberController } from './conversations/blocked_contacts';
import { loadConversations } from './conversations/load_conversations';

/**
 * Loads everything that the screens need at once, such as the configuration and the conversations. Call it as
 * soon as there is an account. Call it again only after that account was deleted and there is a new one.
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
