/**
 * The dump of an object can be lost, as when a damaged database was repaired. The object then starts
 * empty, and knows only after its first merges what the swarm holds. Until then it gets what the
 * database still knows, so that no contact and no community is missing on this device or any other.
 */
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { ConvoHub } from '../conversations/registry';
import { makeContactRecord, VessaUtilContact } from './mirrors/contacts';
import { makeCommunityRecord, VessaUtilUserGroups } from './mirrors/user_groups';

/** Once, when the conversations are loaded. An object that is whole stays as it is. */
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
