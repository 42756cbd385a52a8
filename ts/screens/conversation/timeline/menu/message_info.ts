/*
 * Looks a message up in the database and, if it is there, points the right panel at it and opens
 * the panel.
 */
import { StoredMessages } from '../../../../messaging/messages/stored_messages';
import { openRightPanel, showMessageInfoView } from '../../../../store/conversations/slice';
import type { useAppDispatch } from '../../../../store/hooks';
import { sectionActions } from '../../../../store/section/slice';
import { log } from '../../../../util/logger';

/** Opens the details of a message in the panel beside the chat. */
export async function showMessageInfoOverlay({
  messageId,
  dispatch,
}: {
  messageId: string;
  dispatch: ReturnType<typeof useAppDispatch>;
}): Promise<void> {
  // The message may have been deleted since the menu opened. In that case nothing is dispatched,
  // and the panel stays as it was.
  if (!(await StoredMessages.getMessageById(messageId))) {
    log.warn(`[showMessageInfoOverlay] Message ${messageId} not found in db`);
    return;
  }
  // The content is chosen before the panel opens, so it doesn't open with what it showed last.
  dispatch(showMessageInfoView(messageId));
  const params = { messageId, visibleAttachmentIndex: 0 };
  dispatch(sectionActions.setRightOverlayMode({ type: 'message_info', params }));
  dispatch(openRightPanel());
}
