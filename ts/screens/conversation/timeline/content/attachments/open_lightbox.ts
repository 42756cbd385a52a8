import { getPropsForMessage } from '../../../../../messaging/messages/render_props/message_props';
import { StoredMessages } from '../../../../../messaging/messages/stored_messages';
import type { PropsForAttachment } from '../../../../../shared/attachment_records';
import { updateLightBoxOptions } from '../../../../../store/dialogs/slice';
import { dispatch } from '../../../../../store/page_store';
import { log } from '../../../../../util/logger';

/** Shows the pictures and videos of a message one by one, beginning with the selected one. */
export async function showLightboxFromAttachmentProps(
  messageId: string,
  selected: PropsForAttachment,
): Promise<void> {
  const message = await StoredMessages.getMessageById(messageId);
  if (!message) {
    log.warn(`the message ${messageId} can't be shown in the lightbox: it was not found`);
    return;
  }
  const { attachments = [] } = getPropsForMessage(message);
  // If the file of the selected tile is no longer available, begin with the first one that is.
  const first = selected.path ? selected : attachments.find(({ path }) => path);
  if (!first) {
    log.warn(
      `the message ${messageId} can't be shown in the lightbox: none of its files is available`,
    );
    return;
  }
  const media = attachments.map((attachment, index) => ({
    index,
    objectURL: attachment.url || undefined,
    contentType: attachment.contentType ?? '',
    attachment,
    messageSender: message.getSource() ?? '',
    messageTimestamp: message.get('serverTimestamp') || message.get('received_at') || -1,
    messageId,
  }));
  const conversationId = message.get('conversationId');
  dispatch(updateLightBoxOptions({ media, attachment: first, conversationId }));
}
