/*
 * Shows a picture or a video directly from its URL, without the fetching, zooming and saving that
 * the viewer for stored files has. For any other type only the close button appears. Escape, that
 * button and a click on a picture all call `onClose`; a click on a video doesn't, because it is
 * needed for the controls. The caller keeps the open state, while this component owns the URL from
 * the moment it is shown.
 */
import { useEffect } from 'react';
import { tr } from '../../../../localization/locale_tools';
import { GoogleChrome } from '../../../../messaging/attachments/content_types';
import type { DialogOptions } from '../../../../shared/dialogs';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../../ui/icons/VessaLucideIconButton';
import { AriaLabels } from '../../../../ui/text/aria_labels';
import { VessaFocusTrap } from '../../../../ui/VessaFocusTrap';
import { silenceOthers } from '../one_sound';
import styles from './lightbox.module.css';
import { useKeysOnTop } from './use_keys_on_top';

/** Shows a file from the composer in full size, before it is sent. Revokes `url`, its object URL, at the end. */
export default function OutgoingLightBox({
  attachment: { contentType },
  url,
  onClose,
}: DialogOptions['outgoingLightBoxOptions']) {
  // The effect does nothing but return its cleanup, which runs when the component goes away, or
  // with the old URL when another one is passed. After that the URL no longer loads anything, so
  // the caller must not use it again.
  useEffect(() => () => URL.revokeObjectURL(url), [url]);
  useKeysOnTop('outgoingLightBoxOptions', { Escape: onClose });
  return (
    <VessaFocusTrap
      focusTrapId="OutgoingLightBox"
      initialFocus={`.${styles.closePreview} button`}
      returnFocusOnDeactivate={false}
    >
      <div className={styles.layer} role="dialog" aria-modal aria-label={tr('media')}>
        <div className={styles.preview}>
          {GoogleChrome.isImageTypeSupported(contentType) && (
            // biome-ignore lint/a11y/useKeyWithClickEvents: Escape does the same
            <img src={url} alt={AriaLabels.imageAttachmentAlt} onClick={onClose} />
          )}
          {GoogleChrome.isVideoTypeSupported(contentType) && (
            // biome-ignore lint/a11y/useMediaCaption: there are no captions
            <video
              src={url}
              aria-label={tr('video')}
              controls
              disablePictureInPicture
              controlsList="nodownload"
              onPlay={({ currentTarget }) => silenceOthers(currentTarget)}
            />
          )}
        </div>
        <div className={styles.closePreview}>
          <VessaLucideIconButton
            unicode={LUCIDE_ICONS_UNICODE.X}
            iconSize="huge"
            iconColor="var(--white-color)"
            ariaLabel={tr('close')}
            onClick={onClose}
          />
        </div>
      </div>
    </VessaFocusTrap>
  );
}
