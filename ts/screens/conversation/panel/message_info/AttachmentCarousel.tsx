/*
 * Shows the attachment at visibleIndex between two chevrons, and reports each wanted move through
 * onMove instead of keeping the index itself. The parent must pass the new index back for the
 * picture to change. Two refs connect the chevrons with a layout effect that keeps the keyboard
 * focus inside the carousel when one of them is hidden. The whole file is opened in the lightbox,
 * by the full-screen button or by a click on a video.
 */
import { type Ref, useLayoutEffect, useRef } from 'react';
import {
  ATTACHMENT_DEFAULT_MAX_SIDE,
  getThumbnailUrl,
  isVideoAttachment,
} from '../../../../messaging/attachments/attachment';
import { PlayButtonCenteredAbsolute } from '../../../../ui/buttons/PlayButtonCenteredAbsolute';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../../ui/icons/VessaLucideIconButton';
import { getAlt } from '../../../common/get_alt';
import { usePicture } from '../../../common/hooks/use_picture';
import { Picture } from '../../../common/Picture';
import { showLightboxFromAttachmentProps } from '../../timeline/content/attachments/open_lightbox';
import type { DetailedAttachment } from './details';
import styles from './message_info.module.css';

/**
 * The attachments must not be empty and visibleIndex must be from 0 to the length minus 1, because
 * the component reads fields of that attachment without a check.
 */
interface AttachmentCarouselProps {
  messageId: string;
  attachments: DetailedAttachment[];
  visibleIndex: number;
  onMove: (newIndex: number) => void;
}

/** Shows the pictures and videos of a message one at a time. Hides a picture that can't be drawn. */
export function AttachmentCarousel({
  messageId,
  attachments,
  visibleIndex,
  onMove,
}: AttachmentCarouselProps) {
  const attachment = attachments[visibleIndex];
  // The type must describe the file behind the URL. A thumbnail can have another type than its
  // file, as with a video, so its own type comes first.
  const { url, isBroken, onError } = usePicture(
    getThumbnailUrl(attachment) ?? '',
    attachment.thumbnail?.contentType ?? attachment.contentType ?? '',
  );
  const back = useRef<HTMLButtonElement>(null);
  const next = useRef<HTMLButtonElement>(null);
  // With a single attachment both flags are true, so both chevrons are hidden, and the dots are
  // left out too.
  const isFirst = visibleIndex === 0;
  const isLast = visibleIndex === attachments.length - 1;
  // A layout effect runs after the new styles are in the DOM but before the browser paints. The
  // chevron that was just hidden is then still the active element, and the other one is already
  // visible and can take the focus. A later effect could find that the browser had already dropped
  // the focus.
  useLayoutEffect(() => {
    // At each end, one of the buttons disappears. If it had the focus, focus the other one.
    const { activeElement } = document;
    // With two files, pressing "Previous" at index 1 leads to index 0: isFirst becomes true, the
    // back button is still active, and the focus goes to "Next".
    if (isFirst && activeElement === back.current) next.current?.focus();
    if (isLast && activeElement === next.current) back.current?.focus();
  }, [isFirst, isLast]);
  const isVideo = isVideoAttachment(attachment);
  const showWhole = () => void showLightboxFromAttachmentProps(messageId, attachment);
  // Without a URL this is falsy, so a video gets no play button either. The full-screen button
  // stays available in that case. When isBroken is set, the whole frame is hidden with its dots
  // and full-screen button, but the chevrons are outside it and still lead to the other files.
  const picture = url && (
    <Picture
      src={url}
      alt={getAlt(attachment)}
      maxPixels={ATTACHMENT_DEFAULT_MAX_SIDE ** 2}
      onError={onError}
    />
  );
  return (
    <div className={styles.carousel}>
      <Chevron
        reference={back}
        isBack
        isVisible={!isFirst}
        onClick={() => onMove(visibleIndex - 1)}
      />
      <div className={styles.picture} hidden={isBroken}>
        {isVideo && picture ? (
          <button type="button" className={styles.open} onClick={showWhole}>
            {picture}
            <PlayButtonCenteredAbsolute iconSize="huge" />
          </button>
        ) : (
          picture
        )}
        {attachments.length > 1 && (
          <SubtitleDotMenu selectedOptionIndex={visibleIndex} optionsCount={attachments.length} />
        )}
        <div className={`${styles.patch} ${styles.fullScreen}`}>
          <VessaLucideIconButton
            unicode={LUCIDE_ICONS_UNICODE.MAXIMIZE}
            iconSize="medium"
            ariaLabel="Full screen"
            onClick={showWhole}
          />
        </div>
      </div>
      <Chevron reference={next} isVisible={!isLast} onClick={() => onMove(visibleIndex + 1)} />
    </div>
  );
}

interface ChevronProps {
  reference: Ref<HTMLButtonElement>;
  isBack?: boolean;
  /** If false, the button is invisible, but still takes up its space. */
  isVisible: boolean;
  /**
   * Can't be triggered at the ends, since a button with hidden visibility gets neither clicks nor
   * focus. This is what keeps the index passed to onMove in range.
   */
  onClick: () => void;
}

/**
 * Uses visibility instead of leaving the button out: the picture does not shift, and the ref stays
 * set for the focus effect.
 */
function Chevron({ reference, isBack, isVisible, onClick }: ChevronProps) {
  const { CHEVRON_LEFT, CHEVRON_RIGHT } = LUCIDE_ICONS_UNICODE;
  return (
    <VessaLucideIconButton
      ref={reference}
      unicode={isBack ? CHEVRON_LEFT : CHEVRON_RIGHT}
      iconSize="medium"
      ariaLabel={isBack ? 'Previous' : 'Next'}
      style={{ visibility: isVisible ? 'visible' : 'hidden' }}
      onClick={onClick}
    />
  );
}

interface SubtitleDotMenuProps {
  selectedOptionIndex: number;
  optionsCount: number;
}

/**
 * Draws one dot per attachment. The stylesheet can tell the current one by data-selected, which is
 * "true" for exactly one dot while the index is in range.
 */
function SubtitleDotMenu({ selectedOptionIndex, optionsCount }: SubtitleDotMenuProps) {
  return (
    <div id="attachment-carousel-subtitle-dots" className={`${styles.patch} ${styles.dots}`}>
      {Array.from({ length: optionsCount }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a dot has no identity but its index
        <div key={index} className={styles.dot} data-selected={index === selectedOptionIndex} />
      ))}
    </div>
  );
}
