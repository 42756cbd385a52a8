import { type ConfirmModalState, VessaButtonColor } from '../../shared/dialogs';
import { updateConfirmModal } from '../../store/dialogs/slice';
import { dispatch } from '../../store/page_store';

/** Asks the user to confirm an action. The button is red unless the caller passes `okTheme`. */
export function confirmFirst(question: ConfirmModalState): void {
  const onClickClose = () => dispatch(updateConfirmModal(null));
  dispatch(updateConfirmModal({ okTheme: VessaButtonColor.Danger, onClickClose, ...question }));
}
