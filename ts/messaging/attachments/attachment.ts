/** Determines the type of attachments. */
import { PellamService } from '../../../protos';
import type { AttachmentType } from '../../shared/attachment_records';
import { GoogleChrome, MIME } from './content_types';

const { VOICE_MESSAGE } = PellamService.AttachmentPointer.Flags;

const { isImageTypeSupported, isVideoTypeSupported } = GoogleChrome;

/** Pictures with a side of more than this many pixels are only shown after a click. */
export const ATTACHMENT_DEFAULT_MAX_SIDE = 4096;

/** The checks need only this field, so that they also accept files that the user has not sent yet. */
type Typed = Pick<AttachmentType, 'contentType'>;
type Drawn = { url?: string; screenshot?: WithUrl; thumbnail?: WithUrl };
type WithUrl = { url?: string } | null;

export const isImageAttachment = (attachment?: Typed) =>
  isImageTypeSupported(attachment?.contentType);
export const isVideoAttachment = (attachment?: Typed) =>
  isVideoTypeSupported(attachment?.contentType);

/** The next three functions check only the first attachment of a list. */
export const isImage = (attachments?: Typed[]) => isImageAttachment(attachments?.[0]);
export const isVideo = (attachments?: Typed[]) => isVideoAttachment(attachments?.[0]);
export const isAudio = (attachments?: Typed[]) => MIME.isAudio(attachments?.[0]?.contentType);

export function canDisplayImagePreview(attachments?: Pick<AttachmentType, 'thumbnail'>[]): boolean {
  const { width = 0, height = 0 } = attachments?.[0]?.thumbnail ?? {};
  return Math.min(width, height) > 0 && Math.max(width, height) <= ATTACHMENT_DEFAULT_MAX_SIDE;
}

export function isVoiceMessage({ flags }: { flags?: number | null }): boolean {
  return ((flags ?? 0) & VOICE_MESSAGE) !== 0;
}

/** Returns true for pictures and videos, even if a page can't show their format. */
export function isVisualMedia(attachment: AttachmentType): boolean {
  const { contentType } = attachment;
  return !isVoiceMessage(attachment) && (MIME.isImage(contentType) || MIME.isVideo(contentType));
}

/** Returns true for files that are neither media nor voice messages. Returns false if the type is missing. */
export function isFile(attachment: AttachmentType): boolean {
  const { contentType } = attachment;
  return contentType !== undefined && !isVisualMedia(attachment) && !isVoiceMessage(attachment);
}

/** Returns the flags by which the database finds messages with attachments. */
export function getAttachmentMetadata({ attachments = [] }: { attachments?: AttachmentType[] }) {
  return {
    hasAttachments: attachments.length > 0 ? 1 : 0,
    hasVisualMediaAttachments: attachments.some(isVisualMedia) ? 1 : 0,
    hasFileAttachments: attachments.some(isFile) ? 1 : 0,
  };
}

export const getUrl = ({ screenshot, url }: Drawn) => screenshot?.url ?? url;
export const getThumbnailUrl = (attachment: Drawn) =>
  attachment.thumbnail?.url ?? getUrl(attachment);
