/** Functions for tests of the dialogs about groups and people. They run in the application's window. */
import '../../../../tests/inbox_page';
import { getSodiumRenderer } from '../../../identity';
import { UserUtils } from '../../../identity/user';
import { findCachedOurBlindedPubkeyOrLookItUp } from '../../../messaging/communities/blinded_ids';
import { joinOpenGroupV2WithUIEvents } from '../../../messaging/communities/join';
import { getOpenGroupManager } from '../../../messaging/communities/polling/community_manager';
import { OpenGroupData } from '../../../messaging/communities/rooms';
import { BlockedNumberController } from '../../../messaging/conversations/blocked_contacts';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { deleteGroup } from '../../../messaging/conversations/remove/group';
import { delete1o1 } from '../../../messaging/conversations/remove/private_chat';
import { updateExpireTimer } from '../../../messaging/disappearing/change_timer';
import { changeGroupMembers } from '../../../messaging/groups/change_members';
import { createGroup } from '../../../messaging/groups/create_group';
import { promoteUsersInGroup } from '../../../messaging/groups/promote_members';
import type { GroupPubkeyType, PubkeyType } from '../../../shared/pub_key';

const manage = {
  /** Creates a group. Resolves to its id. */
  createGroup(groupName: string, others: string[]): Promise<string> {
    const us = UserUtils.getOurPubKeyStrFromCache();
    return createGroup({ groupName, members: [...others, us], us, inviteAsAdmin: false });
  },
  /** Adds the contact to the group as if another of our devices had done it. */
  addToGroup: (groupPk: GroupPubkeyType, id: PubkeyType) =>
    changeGroupMembers({
      groupPk,
      addMembersWithHistory: [],
      addMembersWithoutHistory: [id],
      removeMembers: [],
      alsoRemoveMessages: false,
    }),
  /** Makes the member an admin as if another admin had done it. */
  promote: (groupPk: GroupPubkeyType, id: PubkeyType) =>
    promoteUsersInGroup({ groupPk, toPromote: [id] }),
  /** Joins a community. Resolves to the id of its conversation, and our own id on that server. */
  async joinCommunity(address: string): Promise<{ id: string; us: string }> {
    let id = '';
    await joinOpenGroupV2WithUIEvents(address, false, ({ conversationKey }) => {
      id = conversationKey ?? '';
    });
    const key = OpenGroupData.getV2OpenGroupRoom(id)?.serverPublicKey ?? '';
    return { id, us: await findCachedOurBlindedPubkeyOrLookItUp(key, await getSodiumRenderer()) };
  },
  /** Polls the communities now instead of waiting for the next regular poll. */
  async pollCommunities(): Promise<void> {
    const { pollers } = getOpenGroupManager();
    // Poll twice, because the first poll may have begun before the latest change on the server.
    for (let count = 0; count < 2; count++) {
      await Promise.all([...pollers.values()].map(poller => poller.compactPoll()));
    }
  },
  /** Leaves the group as if another of our devices had done it. */
  leaveGroup: (groupPk: GroupPubkeyType, deletionType: 'doNotKeep' | 'keepAsKicked') =>
    deleteGroup(groupPk, { deletionType }),
  /** Ends the group as if another admin had deleted it for everybody. */
  endGroup: (groupPk: GroupPubkeyType) => deleteGroup(groupPk, { deletionType: 'keepAsDestroyed' }),
  /** Deletes the contact, who remains a member of our groups. */
  forget: (id: string) => delete1o1(id, { justHidePrivate: false, keepMessages: false }),
  /**
   * Accepts a person's message request as if another of our devices had done it, or turns a contact into a
   * person with such a request.
   */
  setAccepted: (id: string, isAccepted: boolean) =>
    ConvoHub.use().getOrThrow(id).setIsApproved(isAccepted),
  /** Turns off disappearing messages as if another of our devices had done it. */
  turnOffTimer: (id: string) =>
    updateExpireTimer(ConvoHub.use().getOrThrow(id), {
      fromSync: false,
      fromConfigMessage: true,
      fromCurrentDevice: false,
    }),
  /** Blocks or unblocks a contact as if another of our devices had done it. */
  setBlocked: BlockedNumberController.setBlocked,
};

declare global {
  interface Window {
    manage: typeof manage;
  }
}

window.manage = manage;
