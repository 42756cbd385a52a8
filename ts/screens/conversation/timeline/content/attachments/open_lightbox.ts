import { Data } from '../../../../../data/data';
import { getPropsForMessage } from '../../../../../messaging/messages/render_props/message_props';
import type { PropsForAttachment } from '../../../../../shared/attachment_records';
import { updateLightBoxOptions } from '../../../../../store/dialogs/slice';
import { dispatch } from '../../../../../store/page_store';
import { log } from '../../../../../util/logger';

/** Shows the pictures and videos of a message one by one, beginning with the selected one. */
export async function showLightboxFromAttachmentProps(
  messageId: string,
  selected: PropsForAttachment,
): Promise<void> {
  const message = await Data.getMessageById(messageId);
  if (!message) {
    log.warn(`the message ${messageId} has no files to show: it is gone`);
    return;
  }
  const { attachments = [] } = getPropsForMessage(message);
  // the tile that stands for the rest of an album may have expired itself
  const first = selected.path ? selected : attachments.find(({ path }) => path);
  if (!first) {
    log.warn(`the message ${messageId} has no files to show: none of them is here`);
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
