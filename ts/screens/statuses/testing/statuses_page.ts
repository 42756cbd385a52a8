/** Lets a test in the window change the statuses without sending anything. */
import '../../../../tests/inbox_page';
import { StatusStore } from '../../../messaging/statuses/store';

declare global {
  interface Window {
    statuses: typeof StatusStore;
  }
}

window.statuses = StatusStore;
