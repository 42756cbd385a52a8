/** Entries for the menu of one message of the open conversation. */
import { tr } from '../../../localization/locale_tools';
import { useSelectedConversationKey } from '../../../store/conversations/selected';
import { useMessageDirection, useMessageStatus } from '../../../store/messages/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { MenuItem } from '../../../ui/menus/MenuItem';
import { ActionMenuItem } from '../ActionMenuItem';
import { useDeleteMessagesCb } from '../delete_messages/delete_messages';
import { resendMessage, useSelectMessageViaMenuCb } from '../messages';
import { ExpiresInItem } from './ExpiresInItem';

interface OfMessage {
  messageId: string;
}

export function RetryItem({ messageId }: OfMessage) {
  const isOurs = useMessageDirection(messageId) === 'outgoing';
  const hasFailed = useMessageStatus(messageId) === 'error';
  // Null means that the action isn't offered. Both conditions are needed: an incoming message
  // can't be resent, and an outgoing one only after its status has become 'error'.
  const resend = isOurs && hasFailed ? () => resendMessage(messageId) : null;
  return <ActionMenuItem label="resend" action={resend} iconType={LUCIDE_ICONS_UNICODE.REPLY} />;
}

export function SelectMessageMenuItem({ messageId }: OfMessage) {
  const select = useSelectMessageViaMenuCb(messageId);
  return (
    <ActionMenuItem label="select" action={select} iconType={LUCIDE_ICONS_UNICODE.CIRCLE_CHECK} />
  );
}

interface DeleteItemProps extends OfMessage {
  /** The file on which the menu was opened, if any. The menu sets this property. */
  propsFromTrigger?: { dataAttachmentIndex?: number };
}

export function DeleteItem({ messageId, propsFromTrigger }: DeleteItemProps) {
  // The id comes from the selected conversation, not from the message. The callback drops messages
  // that belong to another conversation, so this entry works only for messages of the open one.
  // The hook must also stay above the early return, because React needs the same hooks on each
  // render.
  const deleteMessages = useDeleteMessagesCb(useSelectedConversationKey());
  if (!deleteMessages || !messageId) return null;
  // `??` keeps index 0, the first file, which `||` would turn into null. With null, the question
  // is about deleting the message instead of its files.
  const attachmentIndex = propsFromTrigger?.dataAttachmentIndex ?? null;
  return (
    <MenuItem
      iconType={LUCIDE_ICONS_UNICODE.TRASH2}
      isDangerAction={true}
      onClick={() => void deleteMessages(messageId, attachmentIndex)}
    >
      <span>
        {tr('delete')}
        <ExpiresInItem messageId={messageId} />
      </span>
    </MenuItem>
  );
}
