/** What tests of the dialogs about groups and people do in the window of somebody. */
import '../../../../tests/inbox_page';
import { UserUtils } from '../../../identity/user';
import { deleteGroup } from '../../../messaging/conversations/remove/group';
import { delete1o1 } from '../../../messaging/conversations/remove/private_chat';
import { createGroup } from '../../../messaging/groups/create_group';
import type { GroupPubkeyType } from '../../../shared/pub_key';

const manage = {
  /** Gives its id. */
  createGroup(groupName: string, others: string[]): Promise<string> {
    const us = UserUtils.getOurPubKeyStrFromCache();
    return createGroup({ groupName, members: [...others, us], us, inviteAsAdmin: false });
  },
  /** As if another of our devices had done it, when the dialogs here are open. */
  leaveGroup: (groupPk: GroupPubkeyType) =>
    deleteGroup(groupPk, {
      sendLeaveMessage: false,
      fromSyncMessage: false,
      deletionType: 'doNotKeep',
      deleteAllMessagesOnSwarm: false,
      forceDestroyForAllMembers: false,
      clearFetchedHashes: true,
    }),
  deleteContact: (id: string) => delete1o1(id, { justHidePrivate: false, keepMessages: false }),
};

declare global {
  interface Window {
    manage: typeof manage;
  }
}

window.manage = manage;
