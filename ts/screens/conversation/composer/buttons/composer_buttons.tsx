import type { ComponentProps, CSSProperties, Ref } from 'react';
import { SettingsKey } from '../../../../data/settings_key';
import { useSelectedCanAddAttachments } from '../../../../store/conversations/selected';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import type { ProductIconName } from '../../../../ui/icons/product_icons';
import { VessaLucideIconButton } from '../../../../ui/icons/VessaLucideIconButton';
import { ZeltoIcon } from '../../../../ui/icons/ZeltoIcon';
import { KbdShortcut } from '../../../../ui/keyboard/shortcuts';
import { getFeatureFlagMemo } from '../../../../util/feature_flags';
import { toggleGiphyIntegration } from '../../../actions/gif_search';
import { useSetting } from '../../../common/hooks/use_setting';
import { useKeyboardShortcut } from '../../../common/keyboard/use_keyboard_shortcut';
import styles from './buttons.module.css';

interface ComposerButtonProps extends ComponentProps<'button'> {
  icon: ProductIconName;
  iconSize?: number;
  iconStyle?: CSSProperties;
  /** The accessible name and the tooltip. */
  label: string;
}

const ComposerIconButton = (props: ComposerButtonProps) => (
  <RoundButton {...props} className={styles.icon} />
);
const ComposerActionButton = (props: ComposerButtonProps) => (
  <RoundButton {...props} className={styles.action} />
);

function RoundButton({ icon, iconSize, iconStyle, label, ...button }: ComposerButtonProps) {
  return (
    <button type="button" title={label} {...button} aria-label={label}>
      <ZeltoIcon icon={icon} size={iconSize} style={iconStyle} />
    </button>
  );
}

interface ButtonProps {
  ref?: Ref<HTMLButtonElement>;
  /** `detail` is 2 for the second half of a double click, and 0 for a key. */
  onClick: (event?: { detail: number }) => void;
}

export function ToggleEmojiButton({ ref, onClick }: ButtonProps) {
  const shortcut = KbdShortcut.conversationToggleEmojiPicker;
  useKeyboardShortcut({ shortcut, handler: onClick });
  return <ComposerIconButton ref={ref} icon="emoji" label="Emoji" onClick={onClick} />;
}

export function ToggleGifButton({ ref, onClick }: ButtonProps) {
  const canAddAttachments = useSelectedCanAddAttachments();
  const isEnabled = useSetting(SettingsKey.hasGiphyIntegrationEnabled);
  if (!canAddAttachments || !getFeatureFlagMemo('canToggleGiphy')) return null;
  return (
    <VessaLucideIconButton
      ref={ref}
      unicode={LUCIDE_ICONS_UNICODE.IMAGE_PLAY}
      iconSize="large"
      iconColor="var(--zl-dim)"
      padding="10px"
      ariaLabel="GIF"
      onClick={event =>
        isEnabled ? onClick(event) : void toggleGiphyIntegration(false, () => onClick(event))
      }
    />
  );
}

export function AddStagedAttachmentButton({ ref, onClick }: ButtonProps) {
  const disabled = !useSelectedCanAddAttachments();
  const shortcut = KbdShortcut.conversationUploadAttachment;
  useKeyboardShortcut({ shortcut, handler: onClick, disabled });
  return (
    <ComposerIconButton
      ref={ref}
      icon="attach"
      iconStyle={{ transform: 'rotate(-45deg)' }}
      label="Attach"
      disabled={disabled}
      onClick={onClick}
    />
  );
}

export function AddPhotoButton({ onClick }: ButtonProps) {
  const disabled = !useSelectedCanAddAttachments();
  return (
    <ComposerIconButton
      icon="photoCameraOutline"
      label="Photo or video"
      disabled={disabled}
      onClick={onClick}
    />
  );
}

export function StartRecordingButton({ onClick }: ButtonProps) {
  const disabled = !useSelectedCanAddAttachments();
  return (
    <ComposerActionButton
      icon="mic"
      label="Record a voice message"
      title="Voice message"
      disabled={disabled}
      onClick={onClick}
    />
  );
}

export function SendMessageButton({ onClick }: ButtonProps) {
  return (
    <ComposerActionButton
      icon="send"
      iconSize={22}
      iconStyle={{ marginInlineStart: 3 }}
      label="Send"
      data-testid="send-message-button"
      onClick={onClick}
    />
  );
}
