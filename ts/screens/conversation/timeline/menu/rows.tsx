/** The rows of a message's menu. A row is hidden if its action is not possible when the menu opens. */
import { isRtlBody } from '../../../../localization/rtl_support';
import { StoredMessages } from '../../../../messaging/messages/stored_messages';
import { openRightPanel, showMessageInfoView } from '../../../../store/conversations/slice';
import { updateForwardModal, updateReactListModal } from '../../../../store/dialogs/slice';
import { useAppDispatch } from '../../../../store/hooks';
import {
  useMessageAttachments,
  useMessagePropsByMessageId,
} from '../../../../store/messages/hooks';
import { useMessageSortedReacts } from '../../../../store/messages/reactions';
import { sectionActions } from '../../../../store/section/slice';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import { MenuItem } from '../../../../ui/menus/MenuItem';
import { log } from '../../../../util/logger';
import { ActionMenuItem } from '../../../actions/ActionMenuItem';
import {
  copyBodyToClipboard,
  useMessageCopyCommunityInvitationUrl,
  useMessageCopyText,
  useMessageReply,
  useMessageSaveAttachment,
} from '../../../actions/messages';
import type { MenuTrigger } from './show_message_context_menu';

export interface MenuRowProps {
  messageId: string;
  /** Where the menu was opened, for example on which file. The menu passes it to each row. */
  propsFromTrigger?: MenuTrigger;
}

/**
 * Saves the file on which the menu was opened, or else the only file of the message. Hidden while that file
 * is being downloaded.
 */
export function SaveAttachmentMenuItem({ messageId, propsFromTrigger }: MenuRowProps) {
  const save = useMessageSaveAttachment(messageId);
  // With no list the fallback is an empty one, so `isSingle` is false and only the trigger can
  // supply an index.
  const attachments = useMessageAttachments(messageId) ?? [];
  const isSingle = attachments.length === 1;
  // The index from the trigger wins, even if it is 0, because `??` passes over only null and
  // undefined. Without one, a message with a single attachment gives 0, while a message with three
  // gives undefined: it would be unclear which file is meant.
  const index = propsFromTrigger?.dataAttachmentIndex ?? (isSingle ? 0 : undefined);
  // Compare with undefined and not for truth, since index 0 is the first file. The check also
  // narrows the type for the call of `save` below.
  const canSave = index !== undefined && !attachments[index]?.pending;
  return (
    <ActionMenuItem
      label="save"
      action={save && canSave ? () => save(index) : null}
      iconType={LUCIDE_ICONS_UNICODE.ARROW_DOWN_TO_LINE}
    />
  );
}

export function MessageReplyMenuItem({ messageId }: MenuRowProps) {
  const reply = useMessageReply(messageId);
  return <ActionMenuItem label="reply" action={reply} iconType={LUCIDE_ICONS_UNICODE.REPLY} />;
}

export function CopyBodyMenuItem({ messageId }: MenuRowProps) {
  const copy = useMessageCopyText(messageId);
  return <ActionMenuItem label="copy" action={copy} iconType={LUCIDE_ICONS_UNICODE.COPY} />;
}

/**
 * Builds on MenuItem directly and states its condition through `disabled`, where the other rows
 * pass a null action. A message that is missing from the store or deleted cannot be forwarded. The
 * icon is mirrored when the page runs from right to left. A click only puts the message id into
 * the state of the forward dialog.
 */
export function ForwardMenuItem({ messageId }: MenuRowProps) {
  const dispatch = useAppDispatch();
  const message = useMessagePropsByMessageId(messageId)?.propsForMessage;
  return (
    <MenuItem
      disabled={!message || Boolean(message.isDeleted)}
      iconType={
        <ZeltoIcon
          icon="forward"
          size={20}
          style={isRtlBody() ? { transform: 'scaleX(-1)' } : undefined}
        />
      }
      onClick={() => dispatch(updateForwardModal({ messageId }))}
    >
      Forward
    </MenuItem>
  );
}

/**
 * Works on the link under the pointer and not on the message, which is why `messageId` is not
 * read. The address comes from the trigger that the menu hands down, so without a trigger there is
 * nothing to copy.
 */
export function CopyLinkMenuItem({ propsFromTrigger }: MenuRowProps) {
  const url = propsFromTrigger?.triggerUrl;
  const copy = url ? () => copyBodyToClipboard(url) : null;
  return <ActionMenuItem label="urlCopy" action={copy} iconType={LUCIDE_ICONS_UNICODE.COPY} />;
}

/**
 * Unlike CopyLinkMenuItem, this takes its address from the message itself, so it doesn't matter on
 * which part of the message the menu was opened.
 */
export function CopyCommunityInvitationUrlMenuItem({ messageId }: MenuRowProps) {
  const copy = useMessageCopyCommunityInvitationUrl(messageId);
  return (
    <ActionMenuItem label="communityUrlCopy" action={copy} iconType={LUCIDE_ICONS_UNICODE.COPY} />
  );
}

export function MessageInfoMenuItem({ messageId }: MenuRowProps) {
  const dispatch = useAppDispatch();
  // The action is present for each message. Whether the message still exists is checked only after
  // the click, in showMessageInfoOverlay.
  const show = () => showMessageInfoOverlay({ messageId, dispatch });
  return <ActionMenuItem label="info" action={show} iconType={LUCIDE_ICONS_UNICODE.INFO} />;
}

export function ShowReactionsMenuItem({ messageId }: MenuRowProps) {
  const dispatch = useAppDispatch();
  // Takes the first entry of the sorted reactions, whose element 0 is the reaction itself. The
  // list of reactions then opens at that one. A message without reactions leaves `mostUsed`
  // undefined, and the row gets no action.
  const [mostUsed] = useMessageSortedReacts(messageId);
  const show = mostUsed
    ? () => dispatch(updateReactListModal({ reaction: mostUsed[0], messageId }))
    : null;
  return (
    <ActionMenuItem label="viewReactions" action={show} iconType={LUCIDE_ICONS_UNICODE.SMILE} />
  );
}

/** Opens the details of a message in the panel beside the chat. */
async function showMessageInfoOverlay({
  messageId,
  dispatch,
}: {
  messageId: string;
  /**
   * Passed in by the component, because a hook cannot be called from here: this function runs
   * after a click, outside of rendering.
   */
  dispatch: ReturnType<typeof useAppDispatch>;
}): Promise<void> {
  // The message may have been deleted between the opening of the menu and the click. In that case
  // stop before the first dispatch, so that the panel stays as it was.
  if (!(await StoredMessages.getMessageById(messageId))) {
    log.warn(`[showMessageInfoOverlay] Message ${messageId} not found in db`);
    return;
  }
  // The panel is opened last, when the message and the kind of view are already set. Opened first,
  // it could show its former content for a moment.
  dispatch(showMessageInfoView(messageId));
  const params = { messageId, visibleAttachmentIndex: 0 };
  dispatch(sectionActions.setRightOverlayMode({ type: 'message_info', params }));
  dispatch(openRightPanel());
}
