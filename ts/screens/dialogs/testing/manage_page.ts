/** What tests of the dialogs about groups and people do in the window of somebody. */
import '../../../../tests/inbox_page';
import { UserUtils } from '../../../identity/user';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { createGroup } from '../../../messaging/groups/create_group';

const manage = {
  /** Gives its id. */
  createGroup(groupName: string, others: string[]): Promise<string> {
    const us = UserUtils.getOurPubKeyStrFromCache();
    return createGroup({ groupName, members: [...others, us], us, inviteAsAdmin: false });
  },
  getNames: () =>
    ConvoHub.use()
      .getConversations()
      .map(convo => convo.getNicknameOrRealUsername()),
};

declare global {
  interface Window {
    manage: typeof manage;
  }
}

window.manage = manage;
