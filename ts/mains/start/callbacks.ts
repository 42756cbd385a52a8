/** Sets the callbacks through which lower layers call functions of higher ones. */
import { rebuildConfigObjects } from '../../messaging/config_sync/group_objects';
import { writeMissedEdits } from '../../messaging/config_sync/missed_edits';
import { updateExpiringMessagesCheck } from '../../messaging/disappearing/expiry_timer';
import { setCallbacks } from '../../shared/callbacks';

setCallbacks({
  checkExpiringMessages: updateExpiringMessagesCheck,
  async rebuildConfigObjects() {
    await rebuildConfigObjects();
    await writeMissedEdits();
  },
});
