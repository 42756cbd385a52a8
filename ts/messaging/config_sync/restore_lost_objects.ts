/**
 * The dump of a configuration object can be lost, for example when a damaged database is repaired. The object
 * is then empty until it has merged the messages of the swarm. To keep contacts and communities from
 * disappearing on any device, it is filled from the conversations in the database.
 */
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { ConvoHub } from '../conversations/registry';
import { makeContactRecord, VessaUtilContact } from './mirrors/contacts';
import { makeCommunityRecord, VessaUtilUserGroups } from './mirrors/user_groups';

/**
 * Restores the contacts and communities if their configuration object was lost. Call it once, after the
 * conversations are loaded.
 */
export async function restoreLostObjects(): Promise<void> {
  const conversations = ConvoHub.use().getConversations();
  if (!(await ContactsWrapperActions.hasMerged())) {
    const contacts = conversations.filter(VessaUtilContact.isContactToStoreInWrapper);
    await Promise.all(
      contacts.map(convo => ContactsWrapperActions.restore(makeContactRecord(convo))),
    );
    await VessaUtilContact.fillCache();
  }
  if (!(await UserGroupsWrapperActions.hasMerged())) {
    for (const convo of conversations.filter(VessaUtilUserGroups.isCommunityToStoreInWrapper)) {
      const community = await makeCommunityRecord(convo);
      if (!community) continue;
      await UserGroupsWrapperActions.restoreCommunityByFullUrl(
        community.fullUrl,
        community.priority,
      );
    }
  }
}
