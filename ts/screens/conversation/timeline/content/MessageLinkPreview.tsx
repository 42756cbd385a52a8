/*
 * Draws the first link preview of a message as a card with a picture, a title and a domain. A
 * click doesn't open the link directly: the address goes through `findHonestLinks`, and only a
 * match leads to the warning dialog. `LinkBadge` takes the place of a missing picture.
 */
import { isImageAttachment } from '../../../../messaging/attachments/attachment';
import { useIsMessageSelectionMode } from '../../../../store/conversations/selected';
import { useAppDispatch } from '../../../../store/hooks';
import { useMessagePropsByMessageId } from '../../../../store/messages/hooks';
import { focusVisibleBoxShadowOutset } from '../../../../ui/buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { AriaLabels } from '../../../../ui/text/aria_labels';
import { showLinkVisitWarningDialog } from '../../../common/link_warning';
import { findHonestLinks } from '../../../common/message_text/Linkify';
import { Image } from '../../media/Image';
import styles from './link_preview.module.css';

/** Width and height in pixels. */
const linkPreviewsImageSize = 100;

/** The preview of the first link in a message. Not shown for messages with attachments. */
export function MessageLinkPreview({ messageId }: { messageId: string }) {
  const dispatch = useAppDispatch();
  const isSelecting = useIsMessageSelectionMode();
  const message = useMessagePropsByMessageId(messageId)?.propsForMessage;
  // Further previews are ignored. A missing or empty list leaves `preview` undefined, and nothing
  // is drawn.
  const [preview] = message?.previews ?? [];
  if (!message || !preview || message.attachments?.length) return null;
  const { image, title, domain, url } = preview;
  // In selection mode the click does nothing here, but it isn't stopped either, so the elements
  // around the card still receive it.
  const visit = () => {
    // Never open an address that the sender has disguised as another one.
    const link = findHonestLinks(url ?? '').find(({ text }) => text === url);
    // `link` exists only if the text of a found link equals the whole address. If the address has
    // other text around the link, or is missing, nothing matches and the click has no effect. The
    // dialog gets the address of the found link, not the one from the preview.
    if (link && !isSelecting) showLinkVisitWarningDialog(link.url, dispatch);
  };
  return (
    <button
      type="button"
      className={`${styles.card} ${focusVisibleBoxShadowOutset}`}
      data-mine={message.direction === 'outgoing'}
      onClick={visit}
    >
      {image && isImageAttachment(image) ? (
        <Image
          alt={AriaLabels.imageLinkPreview}
          attachment={image}
          url={image.url}
          width={linkPreviewsImageSize}
          height={linkPreviewsImageSize}
          fallback={<LinkBadge />}
        />
      ) : (
        <LinkBadge />
      )}
      <span className={styles.texts}>
        <span className={styles.title} dir="auto">
          {title}
        </span>
        <span className={styles.domain}>{domain}</span>
      </span>
    </button>
  );
}

/**
 * Used when the preview has no image or the attachment isn't one, and also as the `fallback` of
 * `Image`. It has the picture's width of 100 pixels, so the texts beside it keep their place in
 * each case.
 */
function LinkBadge() {
  return (
    <span className={styles.badge} style={{ width: linkPreviewsImageSize }}>
      <span>
        <LucideIcon unicode={LUCIDE_ICONS_UNICODE.LINK} iconSize="small" />
      </span>
    </span>
  );
}
