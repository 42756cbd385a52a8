/*
 * Runs two queries for a conversation and turns the messages found into the flat item lists of the
 * gallery. Both lists are built by list, which filters the attachments of one message with a
 * predicate and describes those that pass. Media come from the first query alone, while documents
 * are collected from the results of both.
 */
import { Data } from '../../../data/data';
import { isFile, isVisualMedia } from '../../../messaging/attachments/attachment';
import { getPropsForAttachment } from '../../../messaging/messages/render_props/attachment_props';
import type { AttachmentType } from '../../../shared/attachment_records';
import type { LightboxMediaItem } from '../../../shared/dialogs';
import type { MessageAttributes } from '../../../shared/message_records';
import { CONVERSATION } from '../../../util/constants';

/**
 * Returns the media and the documents of the newest messages, the newest first. Media without a thumbnail are
 * listed as documents.
 */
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
  // Media are not sorted here, so they keep the order in which the query returned their messages.
  const media = withMedia.flatMap(message =>
    list(message, isShown).map(item => {
      // MediaGridItem reads the thumbnail from the top level of the item, so both URLs are copied
      // there from the attachment.
      const { url, thumbnail } = item.attachment;
      return { ...item, objectURL: url, thumbnailObjectUrl: thumbnail?.url };
    }),
  );
  // A message with both a picture and a PDF can be in both results. The map keeps one entry per
  // message ID; without it, the PDF would be listed twice.
  const messages = new Map([...withMedia, ...withFiles].map(message => [message.id, message]));
  // The merged messages are in the order of two separate queries, so they need sorting. The sort
  // is stable: files of the same message have equal times and stay in the order of the message.
  const documents = [...messages.values()]
    .flatMap(message => list(message, isDocument))
    .sort((one, other) => other.messageTimestamp - one.messageTimestamp);
  return { media, documents };
}

/**
 * The index is taken before the filter, so it is the position in the message and not in the
 * result. For a PDF followed by a picture, the picture has index 1 even if it is the only item
 * returned. A message without attachments gives an empty list.
 */
function list(
  message: MessageAttributes,
  isWanted: (attachment: AttachmentType) => boolean,
): LightboxMediaItem[] {
  return (message.attachments ?? []).flatMap((attachment, index) =>
    isWanted(attachment) ? describe(message, attachment, index) : [],
  );
}

/**
 * A thumbnail is not enough: media that are still pending or have an error are left out of the
 * grid.
 */
const isShown = ({ thumbnail, pending, error }: AttachmentType) =>
  Boolean(thumbnail) && !pending && !error;

/**
 * Returns true for files that are listed as documents. Pictures and videos are listed there if they have no
 * thumbnail even after their download.
 */
const isDocument = (attachment: AttachmentType) =>
  isFile(attachment) ||
  (isVisualMedia(attachment) && !attachment.thumbnail && Boolean(attachment.path));

function describe(
  message: MessageAttributes,
  attachment: AttachmentType,
  index: number,
): LightboxMediaItem {
  // The time falls through to the next field when one is missing or 0. If none is set it is 0,
  // which places the item last among the documents, and the subtraction in the sort never yields
  // NaN.
  return {
    contentType: attachment.contentType ?? '',
    index,
    messageTimestamp: message.sent_at || message.serverTimestamp || message.received_at || 0,
    messageSender: message.source ?? '',
    messageId: message.id,
    attachment: getPropsForAttachment(attachment),
  };
}
