import { memo } from 'react';
import { useIsLegacyGroup } from '../../../store/conversations/group_hooks';
import { useIsPinned } from '../../../store/conversations/hooks';
import { useIsSearchingForType } from '../../../store/search/results';
import { Menu, VessaContextMenuContainer } from '../../../ui/menus/Menu';
import { useConvoIdFromContext } from '../../common/contexts';
import * as Item from './items';
import { NotificationForConvoMenuItem } from './NotificationForConvoMenuItem';
import * as Removal from './removal_items';

/** What can be done to the conversation around it. An entry that is not offered takes no place. */
export const MemoConversationListItemContextMenu = memo(
  function MemoConversationListItemContextMenu({ triggerId }: { triggerId: string }) {
    return (
      <VessaContextMenuContainer>
        <Menu id={triggerId}>
          <Entries />
        </Menu>
      </VessaContextMenuContainer>
    );
  },
);

function Entries() {
  const id = useConvoIdFromContext();
  const isLegacyGroup = useIsLegacyGroup(id);
  const isPinned = useIsPinned(id);
  const isSearching = useIsSearchingForType('global');
  if (isLegacyGroup) {
    return (
      <>
        {isPinned && <Item.PinConversationMenuItem />}
        <Removal.DeleteDeprecatedLegacyGroupMenuItem />
      </>
    );
  }
  return isSearching ? <SearchEntries id={id} /> : <AllEntries id={id} />;
}

function AllEntries({ id }: { id: string }) {
  return (
    <>
      <Item.PinConversationMenuItem />
      <Item.AcceptMsgRequestMenuItem />
      <Item.CopyCommunityUrlMenuItem convoId={id} />
      <Item.CopyAccountIdMenuItem pubkey={id} />
      <NotificationForConvoMenuItem />
      <Item.MarkAllReadMenuItem />
      <Item.MarkConversationUnreadMenuItem />
      <Item.ChangeNicknameMenuItem />
      <Item.ShowUserProfileMenuItem />
      <Item.HideNoteToSelfMenuItem />
      <Item.ShowNoteToSelfMenuItem />
      <Item.InviteContactMenuItem />
      <Item.BlockMenuItem />
      <Item.DeclineMsgRequestMenuItem />
      <Item.DeclineAndBlockMsgRequestMenuItem />
      <Removal.DeletePrivateConversationMenuItem />
      <Removal.DeletePrivateContactMenuItem />
      <Removal.LeaveCommunityMenuItem />
      <Removal.LeaveGroupMenuItem />
      <Removal.DeleteGroupMenuItem />
      <Removal.DeleteDestroyedOrKickedGroupMenuItem />
      <Item.BanMenuItem />
      <Item.UnbanMenuItem />
      <Removal.DeleteMessagesMenuItem />
    </>
  );
}

/** Among search results people look for somebody: what belongs to the reading of a chat is left out. */
function SearchEntries({ id }: { id: string }) {
  return (
    <>
      <Item.PinConversationMenuItem />
      <Item.CopyCommunityUrlMenuItem convoId={id} />
      <Item.CopyAccountIdMenuItem pubkey={id} />
      <Item.ShowNoteToSelfMenuItem />
      <Item.BlockMenuItem />
      <Removal.DeleteDestroyedOrKickedGroupMenuItem />
      <Removal.LeaveGroupMenuItem />
      <Removal.DeletePrivateConversationMenuItem />
      <Removal.LeaveCommunityMenuItem />
      <Removal.DeleteGroupMenuItem />
      <Removal.DeleteMessagesMenuItem />
    </>
  );
}
