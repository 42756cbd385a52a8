import { isVideoAttachment } from '../../messaging/attachments/attachment';
import { AriaLabels } from '../../ui/text/aria_labels';

/** What a picture of a message, or the first frame of a video, is called for those who don't see it. */
export function getAlt(attachment: { contentType?: string | null }): string {
  return isVideoAttachment(attachment)
    ? AriaLabels.screenshotVideoInMsg
    : AriaLabels.imageAttachmentAlt;
}
