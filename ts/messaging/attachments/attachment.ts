/** What kind of file an attachment is. */
import { PellamService } from '../../../protos';
import type { AttachmentType } from '../../shared/attachment_records';

const { VOICE_MESSAGE } = PellamService.AttachmentPointer.Flags;

export function isVoiceMessage({ flags }: { flags?: number | null }): boolean {
  return ((flags ?? 0) & VOICE_MESSAGE) !== 0;
}

export function isVisualMedia(attachment: AttachmentType): boolean {
  return !isVoiceMessage(attachment) && /^(?:image|video)\//i.test(attachment.contentType ?? '');
}

/** An unknown type counts, a missing one does not. */
export function isFile(attachment: AttachmentType): boolean {
  const { contentType } = attachment;
  return contentType !== undefined && !isVisualMedia(attachment) && !isVoiceMessage(attachment);
}

/** What the database looks for. */
export function getAttachmentMetadata({ attachments = [] }: { attachments?: AttachmentType[] }) {
  return {
    hasAttachments: attachments.length > 0 ? 1 : 0,
    hasVisualMediaAttachments: attachments.some(isVisualMedia) ? 1 : 0,
    hasFileAttachments: attachments.some(isFile) ? 1 : 0,
  };
}
