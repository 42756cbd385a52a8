import { memo } from 'react';
import { Menu, VessaContextMenuContainer } from '../../../ui/menus/Menu';
import { BlockMenuItem, ChangeNicknameMenuItem } from './items';

/** What can be done to the conversation around it. An entry that is not offered takes no place. */
export const MemoConversationListItemContextMenu = memo(
  function MemoConversationListItemContextMenu({ triggerId }: { triggerId: string }) {
    return (
      <VessaContextMenuContainer>
        <Menu id={triggerId}>
          <ChangeNicknameMenuItem />
          <BlockMenuItem />
        </Menu>
      </VessaContextMenuContainer>
    );
  },
);
