/** Makes somebody who knows very many people, in the application's own window. */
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

/** They show from the next start on, which also makes contacts of them. */
async function fillWithChats(count: number): Promise<void> {
  for (let number = 0; number < count; number++) {
    // the database takes digits alone for a number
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

/** Until all of them have been on the swarm, each start takes the contacts for lost. */
async function shareContacts(): Promise<void> {
  while (!(await ContactsWrapperActions.hasMerged())) {
    await UserSync.pushChangesToUserSwarmIfNeeded();
    await sleepFor(DURATION.SECONDS);
  }
}
