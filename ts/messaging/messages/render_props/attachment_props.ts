/*
 * Turns stored attachment records into the values that the screens draw, mainly by resolving
 * stored paths to absolute ones. One route builds a complete set of props for a message's
 * attachments or the image of a link preview, and the other keeps a quoted record as it is, except
 * for two fields. Both return new objects and treat voice messages alike: a stored flag that is
 * set wins, otherwise the shared check decides.
 */
import { getAbsoluteAttachmentPath } from '../../../shared/attachment_paths';
import type {
  AttachmentType,
  PropsForAttachment,
  StoredPicture,
} from '../../../shared/attachment_records';
import { formatFileSize } from '../../../util/file_size';
import { isVoiceMessage } from '../../attachments/attachment';

/**
 * Lets callers that surely have an attachment use the result without a null check.
 */
export function getPropsForAttachment(attachment: AttachmentType): PropsForAttachment;
export function getPropsForAttachment(
  attachment?: AttachmentType | null,
): PropsForAttachment | null;
export function getPropsForAttachment(
  attachment?: AttachmentType | null,
): PropsForAttachment | null {
  if (!attachment) return null;
  const { contentType, caption, path, fileName, size, width, height } = attachment;
  return {
    contentType,
    caption,
    path,
    fileName,
    size: size || 0,
    width: width || 0,
    height: height || 0,
    fileSize: size ? formatFileSize(size) : null,
    isVoiceMessage: Boolean(attachment.isVoiceMessage) || isVoiceMessage(attachment),
    pending: Boolean(attachment.pending),
    error: attachment.error,
    url: path ? getAbsoluteAttachmentPath(path) : '',
    screenshot: addUrl(attachment.screenshot),
    thumbnail: addUrl(attachment.thumbnail),
  };
}

/**
 * Prepares an attachment of a quoted message for the screens: adds the URL of its thumbnail, and whether it
 * is a voice message.
 */
export function processQuoteAttachment<
  Attachment extends {
    flags?: number;
    isVoiceMessage?: boolean;
    thumbnail?: (StoredPicture & { objectUrl?: string }) | null;
  },
>(attachment: Attachment) {
  const { thumbnail } = attachment;
  // A stored path wins over an `objectUrl` that the thumbnail already has. With neither, the
  // result has no thumbnail, even if the record has one.
  const objectUrl = thumbnail?.path
    ? getAbsoluteAttachmentPath(thumbnail.path)
    : thumbnail?.objectUrl;
  return {
    ...attachment,
    isVoiceMessage: attachment.isVoiceMessage || isVoiceMessage(attachment),
    thumbnail: objectUrl ? { ...thumbnail, objectUrl } : undefined,
  };
}

function addUrl(picture: StoredPicture | null | undefined) {
  return picture ? { ...picture, url: getAbsoluteAttachmentPath(picture.path) } : null;
}
