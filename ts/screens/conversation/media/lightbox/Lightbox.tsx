/*
 * Draws the viewer for one file in the whole window: the file, its caption and the buttons around
 * it. It doesn't know the list the file comes from; the caller passes the URL and a callback for
 * each action, and leaves a callback out if the action isn't possible. `ShownFile` gets a source
 * for the URL and chooses between a picture, a video and a mere sign. Clicks bubble up to the
 * outer layer, which closes the viewer unless they hit the picture or video itself.
 */
import { type MouseEvent, useState } from 'react';
import { tr } from '../../../../localization/locale_tools';
import { GoogleChrome, MIME } from '../../../../messaging/attachments/content_types';
import { LUCIDE_ICONS_UNICODE, type LucideUnicode } from '../../../../ui/icons/font_icons';
import type { IconSize } from '../../../../ui/icons/sizes';
import { VessaLucideIconButton } from '../../../../ui/icons/VessaLucideIconButton';
import { VessaFocusTrap } from '../../../../ui/VessaFocusTrap';
import { log } from '../../../../util/logger';
import { useEncryptedFileFetch } from '../../../common/hooks/use_encrypted_file_fetch';
import { LightboxVideo } from './LightboxVideo';
import styles from './lightbox.module.css';
import { ZoomablePicture } from './ZoomablePicture';

const { ARROW_DOWN_TO_LINE, CHEVRON_LEFT, CHEVRON_RIGHT, CLAPERBOARD, FILE, IMAGE, X } =
  LUCIDE_ICONS_UNICODE;

interface LightboxProps {
  caption?: string;
  /**
   * Without it no file is drawn, but the caption and the buttons still are.
   */
  contentType?: string;
  /** The URL of a stored file, or a `data:` URL. */
  objectURL?: string;
  /**
   * If this or `onPrevious` is missing, an empty space takes the place of the arrow. A missing
   * `onSave` leaves no space.
   */
  onNext?: () => void;
  onPrevious?: () => void;
  onSave?: () => void;
  onClose: () => void;
}

export function Lightbox({
  caption,
  contentType,
  objectURL = '',
  onNext,
  onPrevious,
  onSave,
  onClose,
}: LightboxProps) {
  return (
    <VessaFocusTrap focusTrapId="Lightbox" initialFocus={`.${styles.controls} button`}>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: Escape does the same */}
      <div
        className={styles.layer}
        role="dialog"
        aria-modal
        aria-label={tr('media')}
        // The buttons match the arrow keys: "previous" is on the left in every language.
        dir="ltr"
        onClick={event => {
          if (!isOnObject(event)) onClose();
        }}
      >
        <div className={styles.middle}>
          <div className={styles.object}>
            {contentType && (
              <ShownFile
                key={objectURL}
                url={objectURL}
                contentType={contentType}
                onClose={onClose}
              />
            )}
            {caption && (
              <div className={styles.caption} dir="auto">
                {caption}
              </div>
            )}
          </div>
          <div className={styles.controls}>
            <Control icon={X} label={tr('close')} onClick={onClose} />
            {onSave && (
              <Control icon={ARROW_DOWN_TO_LINE} size="huge2" label={tr('save')} onClick={onSave} />
            )}
          </div>
        </div>
        <div className={styles.navigation}>
          {onPrevious ? (
            <Control icon={CHEVRON_LEFT} label="Previous" onClick={onPrevious} />
          ) : (
            <Space />
          )}
          {onNext ? (
            <Control icon={CHEVRON_RIGHT} label={tr('next')} onClick={onNext} />
          ) : (
            <Space />
          )}
        </div>
      </div>
    </VessaFocusTrap>
  );
}

interface ShownFileProps {
  url: string;
  contentType: string;
  onClose: () => void;
}

function ShownFile({ url, contentType, onClose }: ShownFileProps) {
  // Belongs to one URL only: `Lightbox` uses the URL as the key, so another file gets a new
  // `ShownFile` and doesn't inherit the failure of the one before.
  const [isBroken, setIsBroken] = useState(false);
  const isPicture = GoogleChrome.isImageTypeSupported(contentType);
  const isShown = isPicture || GoogleChrome.isVideoTypeSupported(contentType);
  const isData = url.startsWith('data:');
  // Hooks can't be called conditionally, so the condition is in the argument: `data:` URLs, which
  // already contain the file, and types that can't be shown are not passed on.
  const file = useEncryptedFileFetch(isShown && !isData ? url : '', contentType, false);
  const source = isData ? url : file.urlToLoad;
  // Must come before the next check. While the source is `undefined` nothing is drawn, whereas an
  // empty source leads to the sign below. In the other order, the sign would appear for a moment
  // before a file that is about to be shown.
  if (source === undefined) return null;
  // The sign takes the place of the file and is a button that closes the viewer.
  if (!isShown || !source || isBroken) {
    const sign = chooseSign(contentType);
    return <Control icon={sign} size="huge2" label={tr('close')} onClick={onClose} />;
  }
  return isPicture ? (
    <ZoomablePicture url={source} onError={() => setIsBroken(true)} />
  ) : (
    <LightboxVideo urlToLoad={source} onError={() => setIsBroken(true)} />
  );
}

/**
 * Also called for types that can be shown, if their file is broken or has no source. A broken
 * video gets the sign for videos, and only a type that is neither picture nor video is logged.
 */
function chooseSign(contentType: string): LucideUnicode {
  if (MIME.isImage(contentType)) return IMAGE;
  if (MIME.isVideo(contentType)) return CLAPERBOARD;
  log.info('Lightbox: Unexpected content type');
  return FILE;
}

interface ControlProps {
  icon: LucideUnicode;
  size?: IconSize;
  label: string;
  onClick: () => void;
}

function Control({ icon, size = 'huge', label, onClick }: ControlProps) {
  return (
    <div className={styles.control}>
      <VessaLucideIconButton
        unicode={icon}
        iconSize={size}
        iconColor="var(--lightbox-icon-stroke-color)"
        respectRtl={false}
        ariaLabel={label}
        onClick={onClick}
      />
    </div>
  );
}

/**
 * Holds the place of a missing arrow at either end of the list, so that the remaining one keeps
 * its side.
 */
const Space = () => <div className={styles.space} />;

/** Returns true for a click on the picture or video. Any other click closes the viewer. */
function isOnObject({ target }: MouseEvent): boolean {
  // Tests only the clicked element, not its ancestors. So `ZoomablePicture` and `LightboxVideo`
  // must put this class on the picture or video itself, and a click on the area around a picture
  // doesn't count.
  return (target as Element).matches(`.${styles.shown}`);
}
