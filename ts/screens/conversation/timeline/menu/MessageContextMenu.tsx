import { tr } from '../../../../localization/locale_tools';
import { useAppSelector } from '../../../../store/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { Menu, VessaContextMenuContainer } from '../../../../ui/menus/Menu';
import { MenuItem } from '../../../../ui/menus/MenuItem';
import { useMessageCopyText, useMessageReply } from '../../../actions/messages';

/** One menu serves all messages. */
export const messageContextMenuID = 'message-context-menu';

/** What can be done with the message on which it was opened. */
export function MessageContextMenu() {
  const messageId = useAppSelector(state => state.conversations.interactableMessageId) ?? undefined;
  const reply = useMessageReply(messageId);
  const copy = useMessageCopyText(messageId);
  return (
    <VessaContextMenuContainer>
      <Menu id={messageContextMenuID}>
        {reply && (
          <MenuItem iconType={LUCIDE_ICONS_UNICODE.REPLY} onClick={reply}>
            {tr('reply')}
          </MenuItem>
        )}
        {copy && (
          <MenuItem iconType={LUCIDE_ICONS_UNICODE.COPY} onClick={copy}>
            {tr('copy')}
          </MenuItem>
        )}
      </Menu>
    </VessaContextMenuContainer>
  );
}
