/** Makes somebody who knows very many people, in the application's own window. */
import '../../../../tests/inbox_page';
import { channels } from '../../../data/channels';
import { UserSync } from '../../../messaging/jobs/user_sync';
import { DURATION } from '../../../util/constants';
import { sleepFor } from '../../../util/promise';
import { ContactsWrapperActions } from '../../../webworker/wrappers/contacts';
import { ConvoInfoVolatileWrapperActions } from '../../../webworker/wrappers/convo_info_volatile';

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
    const id = `05${number.toString(16).padStart(64, '0')}`;
    const activeAt = Date.now() - 1000 * number;
    await channels.saveConversation({
      id,
      type: 'private',
      active_at: activeAt,
      displayNameInProfile: `Contact ${number}`,
      lastMessage: 'See you tomorrow',
      isApproved: true,
      didApproveMe: true,
    });
    await ConvoInfoVolatileWrapperActions.set1o1(id, {
      lastReadTsMs: activeAt,
      forcedUnread: false,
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
