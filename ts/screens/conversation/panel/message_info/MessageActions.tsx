/*
 * Offers the actions for one message in the details panel. Each condition is evaluated to either a
 * handler or a falsy value, and Action renders nothing for the latter, so what is allowed and what
 * is visible can't differ. Reply and resend also close the panel, while copy and save leave it
 * open.
 */
import { useIsIncomingRequest } from '../../../../store/conversations/hooks';
import {
  useSelectedConversationKey,
  useSelectedIsLegacyGroup,
} from '../../../../store/conversations/selected';
import { closeRightPanel } from '../../../../store/conversations/slice';
import { useAppDispatch } from '../../../../store/hooks';
import { useMessagePropsByMessageId } from '../../../../store/messages/hooks';
import { LUCIDE_ICONS_UNICODE, type LucideUnicode } from '../../../../ui/icons/font_icons';
import { PanelButtonGroup } from '../../../../ui/panel_rows/PanelButton';
import { PanelIconButton, PanelIconLucideIcon } from '../../../../ui/panel_rows/PanelIconButton';
import type { LocalizerProps } from '../../../../ui/text/Localizer';
import { useDeleteMessagesCb } from '../../../actions/delete_messages/delete_messages';
import { copyMessageText, resendMessage, useMessageReply } from '../../../actions/messages';
import { saveFile } from '../../../actions/save_file';
import type { MessageInfoDetails } from './details';

interface MessageActionsProps {
  messageId: string;
  details: MessageInfoDetails;
  /** The index of the attachment that "Save" saves. */
  visibleIndex: number;
}

/**
 * Save works on the attachment that the carousel shows, so visibleIndex must refer to the same
 * list as details.attachments.
 */
export function MessageActions({ messageId, details, visibleIndex }: MessageActionsProps) {
  const dispatch = useAppDispatch();
  const conversationId = useSelectedConversationKey();
  const isReadOnly = useSelectedIsLegacyGroup();
  const isRequest = useIsIncomingRequest(conversationId);
  const message = useMessagePropsByMessageId(messageId)?.propsForMessage;
  const reply = useMessageReply(messageId);
  const deleteMessages = useDeleteMessagesCb(conversationId);
  // Must stay below the hooks: they have to run in the same order on every render, even when the
  // message is gone.
  if (!message || !conversationId) return null;

  // Undefined for a message without files, where the index is -1. This hides "Save".
  const attachment = details.attachments[visibleIndex];
  // An error alone is not enough for "Resend": the message must also be our own, that is outgoing.
  const hasFailed = Boolean(details.errors) && message.direction === 'outgoing';
  // Wraps an action so that the panel closes right after it was started. The result is not
  // awaited, so a resend can still be running when the panel is gone.
  const thenClose = (act: () => unknown) => () => {
    act();
    dispatch(closeRightPanel());
  };
  // The time falls back from the server's to the message's own and at last to the current time, so
  // saveFile gets a usable value even if both are missing or 0.
  const save = () =>
    saveFile({
      attachment,
      conversationId,
      messageSender: message.sender,
      messageTimestamp: message.serverTimestamp || message.timestamp || Date.now(),
      index: visibleIndex,
    });
  // Delete does not close the panel itself. OverlayMessageInfo does so once the message is gone
  // from the store, so the panel stays open if the deletion does not happen.
  const { REPLY, REPEAT_2, COPY, ARROW_DOWN_TO_LINE, TRASH2 } = LUCIDE_ICONS_UNICODE;
  return (
    <PanelButtonGroup isSidePanel>
      <Action token="reply" icon={REPLY} onClick={!isReadOnly && reply && thenClose(reply)} />
      <Action
        token="resend"
        icon={REPEAT_2}
        onClick={!isReadOnly && hasFailed && thenClose(() => resendMessage(messageId))}
      />
      <Action
        token="messageCopy"
        icon={COPY}
        onClick={Boolean(message.text) && (() => copyMessageText(message.text))}
      />
      <Action
        token="save"
        icon={ARROW_DOWN_TO_LINE}
        onClick={Boolean(attachment) && !isRequest && save}
      />
      <Action
        token="delete"
        icon={TRASH2}
        color="var(--danger-color)"
        onClick={
          !isReadOnly && !isRequest && deleteMessages && (() => deleteMessages(messageId, null))
        }
      />
    </PanelButtonGroup>
  );
}

interface ActionProps {
  /**
   * The token is used twice: as the localization key of the text and as the start of the test ID,
   * such as "reply-msg-from-details". Renaming one changes both.
   */
  token: 'reply' | 'resend' | 'messageCopy' | 'save' | 'delete';
  icon: LucideUnicode;
  color?: string;
  /** The button is hidden if this is false or null. */
  onClick: (() => unknown) | false | null;
}

/**
 * The check must be for any falsy value, because the conditions above can yield false, null or
 * undefined.
 */
function Action({ token, icon, color, onClick }: ActionProps) {
  if (!onClick) return null;
  return (
    <PanelIconButton
      text={{ token } as LocalizerProps}
      iconElement={<PanelIconLucideIcon unicode={icon} />}
      color={color}
      dataTestId={`${token}-msg-from-details`}
      onClick={() => void onClick()}
    />
  );
}
