import { isVideoAttachment } from '../../messaging/attachments/attachment';
import { AriaLabels } from '../../ui/text/aria_labels';

/** Returns the alternative text for a picture, or for the first frame of a video. */
export function getAlt(attachment: { contentType?: string | null }): string {
  return isVideoAttachment(attachment)
    ? AriaLabels.screenshotVideoInMsg
    : AriaLabels.imageAttachmentAlt;
}
