/**
 * Restores configuration objects whose saved copy (dump) was lost, for example in the repair of a damaged
 * database. Fills them from the conversations in the database, so that no contact or community disappears
 * from any device.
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
