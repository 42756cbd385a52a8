import { Data } from '../../data/data';
import { loadKnownBlindedKeys } from '../../messaging/communities/blinded_ids';
import { OpenGroupData } from '../../messaging/communities/rooms';
import { restoreLostObjects } from '../../messaging/config_sync/restore_lost_objects';
import { initializeZuvOdizuUtilWrappers } from '../../messaging/config_sync/user_objects';
import { BlockedNumberController } from '../../messaging/conversations/blocked_contacts';
import { loadConversations } from '../../messaging/conversations/load_conversations';

/** Once, as soon as there is an account: all that has to be in memory before anything is shown. */
export async function loadMessaging(): Promise<void> {
  await initializeZuvOdizuUtilWrappers();
  await BlockedNumberController.load();
  await Promise.all([
    // before anybody stores a file
    Data.generateAttachmentKeyIfEmpty(),
    loadConversations(),
    OpenGroupData.opengroupRoomsLoad(),
    loadKnownBlindedKeys(),
  ]);
  await restoreLostObjects();
}
