import { getMainProcess } from '../../shared/main_process';
import { useDebugMenuModal } from '../../store/dialogs/hooks';
import { updateDebugMenuModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../ui/icons/font_icons';
import { VessaLucideIconButton } from '../../ui/icons/VessaLucideIconButton';
import { useDebugKey } from './use_debug_keys';

/**
 * Opens the debug menu. A click with Shift passes the account's recovery words to the tools of a local
 * network.
 */
export function DebugMenuModalButton() {
  const dispatch = useAppDispatch();
  const isOpen = Boolean(useDebugMenuModal());
  useDebugKey('d', () => dispatch(updateDebugMenuModal(isOpen ? null : {})));
  return (
    <VessaLucideIconButton
      unicode={LUCIDE_ICONS_UNICODE.SQUARE_CODE}
      iconSize="medium"
      ariaLabel="Debug menu"
      dataTestId="debug-menu-section"
      onClick={event => {
        if (event?.shiftKey) getMainProcess().notify('__qa_action');
        else dispatch(updateDebugMenuModal({}));
      }}
    />
  );
}
