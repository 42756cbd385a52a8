import { useRef } from 'react';
import { tr } from '../../localization/locale_tools';
import { focusVisibleCloseOutline } from '../buttons/focus_visible';
import { LUCIDE_ICONS_UNICODE } from '../icons/font_icons';
import { VessaLucideIconButton } from '../icons/VessaLucideIconButton';
import { alignButtonEndAbsoluteButtonStyle } from './InputFrame';

interface ClearInputButtonProps {
  show: boolean;
  onClearInputClicked: () => void;
  dataTestId?: string;
}

export function ClearInputButton({ show, onClearInputClicked, dataTestId }: ClearInputButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  if (!show) return null;
  const clear = () => {
    // The button disappears now, and the user will probably type a new text.
    const box = button.current?.parentElement;
    box?.querySelector<HTMLElement>('input, textarea')?.focus();
    onClearInputClicked();
  };
  return (
    <VessaLucideIconButton
      ref={button}
      unicode={LUCIDE_ICONS_UNICODE.X}
      iconSize="medium"
      iconColor="var(--text-primary-color)"
      ariaLabel={tr('clear')}
      dataTestId={dataTestId}
      style={alignButtonEndAbsoluteButtonStyle()}
      focusVisibleEffect={focusVisibleCloseOutline}
      onClick={clear}
    />
  );
}
