/** The buttons at the edge of a large avatar. */
import type { CSSProperties } from 'react';
import { tr } from '../../../localization/locale_tools';
import {
  focusVisibleBoxShadowOutset,
  focusVisibleOutline,
} from '../../../ui/buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../../ui/icons/VessaLucideIconButton';
import { AvatarSize, isAvatarActionSupportedAvatarSize } from './avatar_size';

const SHADOW = '0 0 3px 2px var(--borders-color)';

/**
 * Offsets from the top or bottom corner, as a share of the box that the button is positioned in.
 * The inline end follows the writing direction, so the buttons move to the left side in
 * right-to-left layouts. Each size that isAvatarActionSupportedAvatarSize accepts needs an entry
 * here, because the buttons look up their place right after that check.
 */
const PLACES = {
  [AvatarSize.XL]: {
    top: { top: '3%', insetInlineEnd: 0 },
    bottom: { bottom: '3%', insetInlineEnd: 0 },
  },
  [AvatarSize.HUGE]: {
    top: { top: '4%', insetInlineEnd: '9%' },
    bottom: { bottom: '7%', insetInlineEnd: '9%' },
  },
} satisfies Record<number, Record<'top' | 'bottom', CSSProperties>>;

interface PlusAvatarButtonProps {
  avatarSize: number;
  hasImage: boolean;
  isClosedGroup: boolean;
  /**
   * UploadFirstImageButton leaves this out, because the div around the button has the click
   * handler.
   */
  onClick?: () => void;
  dataTestId?: string;
}

/** The button that adds a picture or changes it. */
export function PlusAvatarButton({
  avatarSize,
  hasImage,
  isClosedGroup,
  onClick,
  dataTestId,
}: PlusAvatarButtonProps) {
  // Throws during rendering for a size such as 48. The check also narrows the number to a key of
  // PLACES, which the lookup in the style relies on.
  if (!isAvatarActionSupportedAvatarSize(avatarSize)) {
    throw new Error('PlusAvatarButton is not supported for this avatar size');
  }
  // An index from 0 to 2 into the icon sizes below. XL with a picture gives 0, small. HUGE with a
  // picture gives 1, medium. HUGE for a closed group without a picture gives 1 + 1 = 2, large.
  const steps = Number(avatarSize === AvatarSize.HUGE) + Number(isClosedGroup && !hasImage);
  return (
    <VessaLucideIconButton
      unicode={hasImage ? LUCIDE_ICONS_UNICODE.PENCIL : LUCIDE_ICONS_UNICODE.PLUS}
      iconSize={(['small', 'medium', 'large'] as const)[steps]}
      iconColor="var(--modal-background-content-color)"
      backgroundColor="var(--primary-color)"
      padding={hasImage ? 'var(--margins-xs)' : 'var(--margins-xxs)'}
      style={{ position: 'absolute', boxShadow: SHADOW, ...PLACES[avatarSize].bottom }}
      focusVisibleEffect={focusVisibleOutline}
      ariaLabel={tr('profileDisplayPictureSet')}
      onClick={onClick}
      dataTestId={dataTestId}
    />
  );
}

interface AvatarQrCodeButtonProps {
  avatarSize: number;
  onQRClick?: () => void;
}

/** Shows the account's QR code in place of its avatar. */
export function AvatarQrCodeButton({ avatarSize, onQRClick }: AvatarQrCodeButtonProps) {
  if (!isAvatarActionSupportedAvatarSize(avatarSize)) {
    throw new Error('useAvatarActionPosition is not supported for this avatar size');
  }
  // Comes after the size check, so an unsupported size throws even if there is no handler.
  if (!onQRClick) return null;
  return (
    <VessaLucideIconButton
      unicode={LUCIDE_ICONS_UNICODE.QR_CODE}
      iconSize={avatarSize === AvatarSize.HUGE ? 'large' : 'medium'}
      iconColor="var(--black-color)"
      backgroundColor="var(--primary-color)"
      padding="var(--margins-xs)"
      style={{ position: 'absolute', boxShadow: SHADOW, ...PLACES[avatarSize].top }}
      focusVisibleEffect={focusVisibleOutline}
      ariaLabel={tr('qrView')}
      onClick={onQRClick}
    />
  );
}

/** Shows the avatar again in place of the QR code. */
export function AvatarExitQrCodeButton({ onExitQrCodeView }: { onExitQrCodeView: () => void }) {
  // Takes no avatar size: the fixed -15 pixels push the button out past the top corner of its
  // nearest positioned ancestor, which the caller has to provide.
  return (
    <VessaLucideIconButton
      unicode={LUCIDE_ICONS_UNICODE.USER_ROUND}
      iconSize="large"
      iconColor="var(--black-color)"
      backgroundColor="var(--primary-color)"
      padding="var(--margins-xs)"
      style={{ position: 'absolute', top: -15, insetInlineEnd: -15 }}
      focusVisibleEffect={focusVisibleBoxShadowOutset}
      ariaLabel={tr('profileDisplayPicture')}
      onClick={onExitQrCodeView}
    />
  );
}
