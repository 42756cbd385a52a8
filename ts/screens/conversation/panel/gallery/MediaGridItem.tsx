/*
 * Draws one cell of the media grid as a button. The content type decides whether a thumbnail is
 * requested through usePicture. Without a usable URL, the cell shows an icon instead. A click
 * stores the whole list and this cell's attachment in the lightbox options, so that the viewer
 * opens at this item.
 */
import { GoogleChrome } from '../../../../messaging/attachments/content_types';
import type { LightboxMediaItem } from '../../../../shared/dialogs';
import { useSelectedConversationKey } from '../../../../store/conversations/selected';
import { updateLightBoxOptions } from '../../../../store/dialogs/slice';
import { useAppDispatch } from '../../../../store/hooks';
import { focusVisibleOverPicture } from '../../../../ui/buttons/focus_visible';
import { PlayButtonCenteredAbsolute } from '../../../../ui/buttons/PlayButtonCenteredAbsolute';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { AriaLabels } from '../../../../ui/text/aria_labels';
import { usePicture } from '../../../common/hooks/use_picture';
import styles from './gallery.module.css';

const { CLAPERBOARD, FILE, IMAGE } = LUCIDE_ICONS_UNICODE;

interface MediaGridItemProps {
  mediaItem: LightboxMediaItem;
  /** All items of the gallery. The viewer can switch between them. */
  mediaItems: LightboxMediaItem[];
}

/**
 * The click does nothing while no conversation is selected, because the lightbox options need a
 * conversation ID.
 */
export function MediaGridItem({ mediaItem, mediaItems }: MediaGridItemProps) {
  const dispatch = useAppDispatch();
  const conversationId = useSelectedConversationKey();
  // The default covers items without a thumbnail URL, so that usePicture gets a string in each
  // case.
  const { contentType, thumbnailObjectUrl = '', attachment } = mediaItem;
  // The two flags also choose the fallback icon: IMAGE for a supported image, CLAPERBOARD for a
  // supported video and FILE for other types.
  const isImage = GoogleChrome.isImageTypeSupported(contentType);
  const isVideo = GoogleChrome.isVideoTypeSupported(contentType);
  // A hook must run on every render, so the type check is inside the argument and not around the
  // call. The onError it returns is attached to the image, which lets the hook learn that the
  // picture could not be drawn.
  const { url, onError } = usePicture(isImage || isVideo ? thumbnailObjectUrl : '', contentType);
  return (
    <button
      type="button"
      className={`${styles.cell} ${focusVisibleOverPicture}`}
      onClick={() =>
        conversationId &&
        dispatch(updateLightBoxOptions({ media: mediaItems, attachment, conversationId }))
      }
    >
      {url ? (
        <>
          <img
            src={url}
            alt={AriaLabels.imageSentInConversation}
            draggable={false}
            onError={onError}
          />
          {isVideo && <PlayButtonCenteredAbsolute iconSize="medium" />}
        </>
      ) : (
        <LucideIcon
          unicode={isImage ? IMAGE : isVideo ? CLAPERBOARD : FILE}
          iconSize="small"
          iconColor="var(--text-secondary-color)"
        />
      )}
    </button>
  );
}
