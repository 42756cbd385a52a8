/** Lets window tests change the stored statuses without sending anything. */
import '../../../../tests/inbox_page';
import { BlockedNumberController } from '../../../messaging/conversations/blocked_contacts';
import { StatusStore } from '../../../messaging/statuses/store';

declare global {
  interface Window {
    statuses: typeof StatusStore;
    block: typeof BlockedNumberController.block;
  }
}

window.statuses = StatusStore;
window.block = BlockedNumberController.block;
