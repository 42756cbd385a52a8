/*
 * Draws a row with a banner and, if the caller can dismiss it, a close button. The close button is
 * a sibling of the banner, not a child: HTML allows no button inside a button, and a click on it
 * would otherwise bubble up to the banner's own handler.
 */
import type { ReactNode } from 'react';
import { tr } from '../../localization/locale_tools';
import { LUCIDE_ICONS_UNICODE, type LucideUnicode } from '../../ui/icons/font_icons';
import { LucideIcon } from '../../ui/icons/LucideIcon';
import { VessaLucideIconButton } from '../../ui/icons/VessaLucideIconButton';
import styles from './notice_banner.module.css';

interface NoticeBannerProps {
  text: ReactNode;
  /** The icon after the text. */
  unicode?: LucideUnicode;
  onBannerClick?: () => void;
  dataTestId: string;
  /** Called by a close button, which is only shown if this is set. */
  onDismiss?: () => void;
  /**
   * Has no effect without onDismiss, since the close button is then not drawn.
   */
  dismissDataTestId?: string;
}

export function NoticeBanner({
  text,
  unicode,
  onBannerClick,
  dataTestId,
  onDismiss,
  dismissDataTestId,
}: NoticeBannerProps) {
  // Without a handler the banner is a plain div, so Tab doesn't stop at something that does
  // nothing.
  const Banner = onBannerClick ? 'button' : 'div';
  return (
    <div className={styles.row}>
      <Banner
        className={styles.banner}
        data-dismissible={Boolean(onDismiss)}
        data-testid={dataTestId}
        onClick={onBannerClick}
      >
        {text}
        {unicode && <LucideIcon unicode={unicode} iconSize="small" iconColor="currentColor" />}
      </Banner>
      {onDismiss && (
        <span className={styles.dismiss}>
          <VessaLucideIconButton
            unicode={LUCIDE_ICONS_UNICODE.X}
            iconSize="small"
            iconColor="var(--black-color)"
            ariaLabel={tr('close')}
            dataTestId={dismissDataTestId}
            onClick={onDismiss}
          />
        </span>
      )}
    </div>
  );
}
