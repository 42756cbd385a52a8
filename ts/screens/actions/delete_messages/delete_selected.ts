import type { ConversationModel } from '../../../messaging/conversations/conversation';
import { deleteMessagesEverywhere } from '../../../messaging/messages/delete/delete_everywhere';
import { deleteOrMarkAsDeletedMessages } from '../../../messaging/messages/delete/delete_or_mark';
import type { MessageModel } from '../../../messaging/messages/message';
import { ToastUtils } from '../../../shared/notices';
import { closeRightPanel, resetSelectedMessageIds } from '../../../store/conversations/slice';
import { dispatch, getState } from '../../../store/page_store';

/** Each value is also the name of the translated text that the dialog shows for it. */
export type DeletionType =
  'deleteMessageDeviceOnly' | 'deleteMessageDevicesAll' | 'deleteMessageEveryone';

/**
 * Deletes messages and ends their selection. After a failure they stay selected, so that the user can try
 * again.
 */
export async function doDeleteSelectedMessages(
  conversation: ConversationModel,
  messages: MessageModel[],
  deletionType: DeletionType,
): Promise<void> {
  // Legacy groups are read-only, so a deletion can't be sent to them.
  const isLegacyGroup = conversation.isClosedGroup() && !conversation.isClosedGroupV2();
  if (isLegacyGroup || deletionType === 'deleteMessageDeviceOnly') {
    await deleteOrMarkAsDeletedMessages({
      conversation,
      messages,
      deletionType: isLegacyGroup ? 'complete' : 'markDeletedThisDevice',
      actionContextIsUI: true,
    });
  } else if (!(await deleteMessagesEverywhere(conversation, messages))) {
    if (conversation.isOpenGroupV2()) ToastUtils.pushGenericError();
    else ToastUtils.pushFailedToDelete(messages.length);
    return;
  }
  if (!isLegacyGroup) ToastUtils.pushDeleted(messages.length);
  // The user may have selected or opened other messages in the meantime.
  const { selectedMessageIds, messageInfoId } = getState()!.conversations;
  const isDeleted = (messageId?: string) => messages.some(({ id }) => id === messageId);
  if (selectedMessageIds.some(isDeleted)) dispatch(resetSelectedMessageIds());
  if (isDeleted(messageInfoId)) dispatch(closeRightPanel());
}
