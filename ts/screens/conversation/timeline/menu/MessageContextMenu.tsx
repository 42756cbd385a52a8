/*
 * Builds the context menu of one message. The kind of message decides on a list of row components,
 * and each row then gets the message's id and works out for itself how it fits. The list is chosen
 * once per opening and kept until the next, so that entries don't move under the pointer when the
 * message changes while the menu is open.
 */
import { type ComponentType, useState } from 'react';
import { useSelectedIsLegacyGroup } from '../../../../store/conversations/selected';
import { useMessagePropsByMessageId } from '../../../../store/messages/hooks';
import type { MessagePropsWithContext } from '../../../../store/messages/props';
import { isButtonClickKey } from '../../../../ui/keyboard/key_predicates';
import { Menu, VessaContextMenuContainer } from '../../../../ui/menus/Menu';
import { DeleteItem, RetryItem, SelectMessageMenuItem } from '../../../actions/message_menu/items';
import {
  BanUserMenuItem,
  PromoteToAdminMenuItem,
  RemoveAdminMenuItem,
  UnbanUserMenuItem,
} from './moderation_rows';
import {
  CopyBodyMenuItem,
  CopyCommunityInvitationUrlMenuItem,
  CopyLinkMenuItem,
  ForwardMenuItem,
  type MenuRowProps,
  MessageInfoMenuItem,
  MessageReplyMenuItem,
  SaveAttachmentMenuItem,
  ShowReactionsMenuItem,
} from './rows';

interface MessageContextMenuProps {
  messageId: string | undefined;
  contextMenuId: string;
  /** True if the reaction bar is open beside the menu. Then Tab moves to it. */
  hasBarBeside: boolean;
  onHide: () => void;
  /** Called before the action of the clicked row. */
  onClickCapture: () => void;
}

type Rows = ComponentType<MenuRowProps>[];

const OF_UNSUPPORTED: Rows = [DeleteItem];
const OF_NOTICE: Rows = [SelectMessageMenuItem, DeleteItem];
/**
 * The order here is the order in the menu. The list holds more rows than a single message shows:
 * for example, a sent text offers a reply but no resending.
 */
const OF_MESSAGE: Rows = [
  RetryItem,
  SaveAttachmentMenuItem,
  MessageReplyMenuItem,
  CopyBodyMenuItem,
  ForwardMenuItem,
  CopyLinkMenuItem,
  CopyCommunityInvitationUrlMenuItem,
  MessageInfoMenuItem,
  ShowReactionsMenuItem,
  SelectMessageMenuItem,
  DeleteItem,
  BanUserMenuItem,
  UnbanUserMenuItem,
  RemoveAdminMenuItem,
  PromoteToAdminMenuItem,
];

export function MessageContextMenu({
  messageId,
  contextMenuId,
  hasBarBeside,
  onHide,
  onClickCapture,
}: MessageContextMenuProps) {
  const isLegacyGroup = useSelectedIsLegacyGroup();
  const message = useMessagePropsByMessageId(messageId);
  if (isLegacyGroup) return null;
  // The callback is attached in the capture phase, which comes before the row's own handler. It
  // covers left clicks, right clicks and the keys that act as a click, so a row's action never
  // runs ahead of it. The attribute for Tab is undefined instead of false, because React would
  // write a false data attribute into the page as the text "false".
  return (
    <VessaContextMenuContainer>
      <Menu
        id={contextMenuId}
        data-scrolls
        data-leaves-tab={hasBarBeside || undefined}
        onVisibilityChange={isVisible => !isVisible && onHide()}
        onClickCapture={onClickCapture}
        onContextMenuCapture={onClickCapture}
        onKeyDownCapture={event => isButtonClickKey(event) && onClickCapture()}
      >
        {message && <RowsOfOpenMenu message={message} />}
      </Menu>
    </VessaContextMenuContainer>
  );
}

interface RowsProps extends Omit<MenuRowProps, 'messageId'> {
  message: MessagePropsWithContext;
  /** The event that opened the menu. The menu passes it to its children. */
  triggerEvent?: Event;
}

/** Chooses the rows anew each time the menu opens, and keeps them while it is open. */
function RowsOfOpenMenu({ triggerEvent, ...props }: RowsProps) {
  // A new opening event has another time stamp, and so another key. React then discards the old
  // MenuRows together with its state, and the rows are chosen again.
  return <MenuRows key={triggerEvent?.timeStamp} {...props} />;
}

function MenuRows({ message, propsFromTrigger }: RowsProps) {
  // The function runs only on the first render. If the message is deleted while the menu is open,
  // the longer list stays, but the rows still get rendered with the current state.
  const [rows] = useState(() => chooseRows(message));
  return rows.map((Row, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change places
    <Row key={index} messageId={message.propsForMessage.id} propsFromTrigger={propsFromTrigger} />
  ));
}

/**
 * The type is checked first, so an unsupported message offers nothing but deletion, whatever its
 * other properties are.
 */
function chooseRows({ messageType, isControlMessage, propsForMessage }: MessagePropsWithContext) {
  if (messageType === 'unsupported-message') return OF_UNSUPPORTED;
  return isControlMessage || propsForMessage.isDeleted ? OF_NOTICE : OF_MESSAGE;
}
