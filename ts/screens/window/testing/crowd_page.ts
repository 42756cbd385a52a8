/** Gives an account very many chats and contacts. Runs in the application's own window. */
import '../../../../tests/inbox_page';
import { channels } from '../../../data/channels';
import { UserSync } from '../../../messaging/jobs/user_sync';
import { DURATION } from '../../../util/constants';
import { sleepFor } from '../../../util/promise';
import { ContactsWrapperActions } from '../../../webworker/wrappers/contacts';

declare global {
  interface Window {
    fillWithChats: typeof fillWithChats;
    shareContacts: typeof shareContacts;
  }
}

window.fillWithChats = fillWithChats;
window.shareContacts = shareContacts;

/**
 * Adds chats to the database. They appear after the next start, which also adds the people to our contacts.
 */
async function fillWithChats(count: number): Promise<void> {
  for (let number = 0; number < count; number++) {
    // The letter "a" is needed, because the database would store an id of digits as a number.
    const id = `05a${number.toString(16).padStart(63, '0')}`;
    await channels.saveConversation({
      id,
      type: 'private',
      active_at: Date.now() - DURATION.SECONDS * number,
      displayNameInProfile: `Contact ${number}`,
      lastMessage: 'See you tomorrow',
      isApproved: true,
      didApproveMe: true,
    });
  }
}

/**
 * Uploads our contacts to the swarm, and waits until that has succeeded. Before that, each start copies all
 * contacts to the configuration, which would distort the measurements.
 */
async function shareContacts(): Promise<void> {
  while (!(await ContactsWrapperActions.hasMerged())) {
    await UserSync.pushChangesToUserSwarmIfNeeded();
    await sleepFor(DURATION.SECONDS);
  }
}
