/*
 * Shows a small picture for the file in a quote. `usePicture` turns the path of the thumbnail into
 * a URL, and while there is none, `chooseSign` picks an icon by content type. Videos get a play
 * button on top of their thumbnail.
 */
import { GoogleChrome, MIME } from '../../../../messaging/attachments/content_types';
import type { MessageQuoteProps } from '../../../../store/messages/quote';
import { PlayButtonCenteredAbsolute } from '../../../../ui/buttons/PlayButtonCenteredAbsolute';
import { LUCIDE_ICONS_UNICODE, type LucideUnicode } from '../../../../ui/icons/font_icons';
import { LucideIcon } from '../../../../ui/icons/LucideIcon';
import { AriaLabels } from '../../../../ui/text/aria_labels';
import { usePicture } from '../../../common/hooks/use_picture';
import styles from './quote.module.css';

/**
 * Taken from the variant of the props whose original was found, since the file is read from there.
 * It can be empty, hence the `NonNullable` where a file is required.
 */
export type QuotedFile = Extract<
  MessageQuoteProps,
  { referencedMessageNotFound: false }
>['attachment'];

const { CLAPERBOARD, FILE, IMAGE, MIC } = LUCIDE_ICONS_UNICODE;

/** The thumbnail of a quoted file, or an icon for its type. */
export function QuoteIconContainer({ contentType, thumbnail }: NonNullable<QuotedFile>) {
  const isVideo = GoogleChrome.isVideoTypeSupported(contentType);
  const isImage = GoogleChrome.isImageTypeSupported(contentType);
  // Thumbnails count for videos and images alone; an audio file gets its icon even if it has one.
  const path = (isVideo || isImage) && thumbnail?.objectUrl;
  // The thumbnail of a video is a still picture, so the type of the video itself would be wrong
  // here: for "video/mp4" the hook gets the JPEG type.
  const type = isVideo ? MIME.IMAGE_JPEG : (contentType ?? '');
  const { url, onError } = usePicture(path || '', type);
  return (
    <span className={styles.picture}>
      {url ? (
        <>
          <img src={url} alt={AriaLabels.quoteImageThumbnail} draggable={false} onError={onError} />
          {isVideo && <PlayButtonCenteredAbsolute iconSize="small" />}
        </>
      ) : (
        <LucideIcon unicode={chooseSign(contentType)} iconSize="medium" />
      )}
    </span>
  );
}

function chooseSign(contentType: string | null | undefined): LucideUnicode {
  if (GoogleChrome.isVideoTypeSupported(contentType)) return CLAPERBOARD;
  if (GoogleChrome.isImageTypeSupported(contentType)) return IMAGE;
  return MIME.isAudio(contentType) ? MIC : FILE;
}
