import { type ConfirmModalState, VessaButtonColor } from '../../shared/dialogs';
import { updateConfirmModal } from '../../store/dialogs/slice';
import { dispatch } from '../../store/page_store';
import { runAction } from './run_action';

/**
 * Asks the user to confirm an action, then runs it. The button is red unless the caller passes `okTheme`.
 */
export function confirmFirst({ onClickOk, ...question }: ConfirmModalState): void {
  dispatch(
    updateConfirmModal({
      okTheme: VessaButtonColor.Danger,
      onClickClose: () => dispatch(updateConfirmModal(null)),
      onClickOk: chosen => runAction(() => onClickOk?.(chosen)),
      ...question,
    }),
  );
}
