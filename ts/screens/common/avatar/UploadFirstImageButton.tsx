import { tr } from '../../../localization/locale_tools';
import { focusVisibleBoxShadowInset } from '../../../ui/buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../../../ui/icons/font_icons';
import { LucideIcon } from '../../../ui/icons/LucideIcon';
import { createButtonOnKeyDownForClickEventHandler } from '../../../ui/keyboard/keys';
import { useTheme } from '../../../ui/themes/current_theme';
import styles from './avatar.module.css';
import { AvatarSize } from './avatar_size';
import { PlusAvatarButton } from './buttons';

/** The area that is shown while there is no picture. A click anywhere on it lets the user choose one. */
export function UploadFirstImageButton({ onClick }: { onClick: () => void }) {
  const background =
    useTheme() === 'ocean-dark' ? 'background-primary-color' : 'chat-buttons-background-color';
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard uses the tile inside
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard uses the tile inside
    <div className={styles.firstImage} onClick={onClick}>
      {/* biome-ignore lint/a11y/useSemanticElements: a button cannot hold the badge's button */}
      <div
        role="button"
        tabIndex={0}
        aria-label={tr('profileDisplayPictureSet')}
        className={`${styles.tile} ${focusVisibleBoxShadowInset}`}
        style={{ background: `var(--${background})` }}
        onKeyDown={createButtonOnKeyDownForClickEventHandler(onClick)}
      >
        <LucideIcon unicode={LUCIDE_ICONS_UNICODE.IMAGE} iconSize="max" />
      </div>
      <PlusAvatarButton
        avatarSize={AvatarSize.XL}
        hasImage={false}
        isClosedGroup={false}
        dataTestId="image-upload-section"
      />
    </div>
  );
}
