/*
 * Turns a data extraction message into one line of text that names its author. The type of the
 * message selects the text, and the bubble and icon are the same for both texts.
 */
import { PellamService } from '../../../../../protos';
import { useConversationUsernameWithFallback } from '../../../../store/conversations/hooks';
import { useMessageAuthor } from '../../../../store/messages/hooks';
import { useMessageDataExtractionType } from '../../../../store/messages/notice_hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { Localizer } from '../../../../ui/text/Localizer';
import { NotificationBubble } from './NotificationBubble';

const { MEDIA_SAVED } = PellamService.DataExtractionNotification.Type;

/** The notice that somebody has saved media or taken a screenshot. */
export function DataExtractionNotification({ messageId }: { messageId: string }) {
  const author = useMessageAuthor(messageId);
  const name = useConversationUsernameWithFallback(true, author);
  const type = useMessageDataExtractionType(messageId);
  // The hooks above accept a missing author, so this check can wait until all of them have run. A
  // type of 0 counts as missing too.
  if (!author || !type) return null;
  // Only MEDIA_SAVED is tested: each other type that gets this far reads as a screenshot.
  const token = type === MEDIA_SAVED ? 'attachmentsMediaSaved' : 'screenshotTaken';
  return (
    <NotificationBubble unicode={LUCIDE_ICONS_UNICODE.ARROW_DOWN_TO_LINE}>
      <Localizer token={token} name={name} />
    </NotificationBubble>
  );
}
