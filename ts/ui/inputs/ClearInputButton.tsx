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
  if (!show) return null;
  return (
    <VessaLucideIconButton
      unicode={LUCIDE_ICONS_UNICODE.X}
      iconSize="medium"
      iconColor="var(--text-primary-color)"
      ariaLabel={tr('clear')}
      dataTestId={dataTestId}
      style={alignButtonEndAbsoluteButtonStyle()}
      focusVisibleEffect={focusVisibleCloseOutline}
      onClick={onClearInputClicked}
    />
  );
}
