import { Data } from '../../../data/data';
import { getPropsForAttachment } from '../../../messaging/messages/render_props/attachment_props';
import type { AttachmentType } from '../../../shared/attachment_records';
import type { LightboxMediaItem } from '../../../shared/dialogs';
import type { MessageAttributes } from '../../../shared/message_records';
import { CONVERSATION } from '../../../util/constants';

/** Of the newest messages, the newest first. Of several files in one message the first is listed. */
export async function getMediaGalleryProps(conversationId: string) {
  const { DEFAULT_MEDIA_FETCH_COUNT, DEFAULT_DOCUMENTS_FETCH_COUNT } = CONVERSATION;
  const withMedia = await Data.getMessagesWithVisualMediaAttachments(
    conversationId,
    DEFAULT_MEDIA_FETCH_COUNT,
  );
  const withFiles = await Data.getMessagesWithFileAttachments(
    conversationId,
    DEFAULT_DOCUMENTS_FETCH_COUNT,
  );
  const media = withMedia.flatMap(message =>
    (message.attachments ?? []).filter(isShown).map((attachment, index) => {
      const item = describe(message, attachment, index);
      const { url, thumbnail } = item.attachment;
      return { ...item, objectURL: url, thumbnailObjectUrl: thumbnail?.url };
    }),
  );
  const documents = withFiles.flatMap(message =>
    (message.attachments ?? []).slice(0, 1).map(file => describe(message, file, 0)),
  );
  return { media, documents };
}

const isShown = ({ thumbnail, pending, error }: AttachmentType) =>
  Boolean(thumbnail) && !pending && !error;

function describe(
  message: MessageAttributes,
  attachment: AttachmentType,
  index: number,
): LightboxMediaItem {
  return {
    contentType: attachment.contentType ?? '',
    index,
    messageTimestamp: message.sent_at || message.serverTimestamp || message.received_at || 0,
    messageSender: message.source ?? '',
    messageId: message.id,
    attachment: getPropsForAttachment(attachment),
  };
}
