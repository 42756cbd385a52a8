/*
 * Shows a spinner while `preview` is undefined, and then the title, with a picture in front if
 * there is one. It does no fetching itself: the caller passes the result in and decides in
 * `onClose` what closing does. The close button is drawn in both states, so the user can dismiss a
 * link before its preview arrives.
 */
import { tr } from '../../../../localization/locale_tools';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../../ui/icons/VessaLucideIconButton';
import { VessaSpinner } from '../../../../ui/loading/VessaSpinner';
import { AriaLabels } from '../../../../ui/text/aria_labels';
import { useObjectUrl } from '../../../common/hooks/use_object_url';
import type { StagedLinkPreviewData } from './fetch_preview';
import styles from './link_preview.module.css';

interface StagedLinkPreviewProps {
  /** Undefined while it is being fetched. */
  preview: StagedLinkPreviewData | undefined;
  onClose: () => void;
}

/** The link preview that will be sent with the message. */
export function StagedLinkPreview({ preview, onClose }: StagedLinkPreviewProps) {
  // There is no picture while the preview is being fetched, nor when `scaledDown` is null. In the
  // latter case the title stands alone.
  const picture = useObjectUrl(preview?.scaledDown?.outputBuffer, 'image/webp');
  return (
    <div className={styles.box} data-testid="staged-link-preview">
      {picture && <img src={picture} alt={AriaLabels.imageStagedLinkPreview} />}
      {preview ? (
        <div className={styles.title} dir="auto">
          {preview.title}
        </div>
      ) : (
        <div className={styles.waiting}>
          <VessaSpinner $loading />
        </div>
      )}
      <VessaLucideIconButton
        unicode={LUCIDE_ICONS_UNICODE.X}
        iconSize="medium"
        iconColor="var(--chat-buttons-icon-color)"
        ariaLabel={tr('close')}
        onClick={onClose}
      />
    </div>
  );
}
