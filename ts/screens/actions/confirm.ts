import { type ConfirmModalState, VessaButtonColor } from '../../shared/dialogs';
import { updateConfirmModal } from '../../store/dialogs/slice';
import { dispatch } from '../../store/page_store';

/** Asks before what cannot be taken back, or lets others see more of us. */
export function confirmFirst(question: ConfirmModalState): void {
  const onClickClose = () => dispatch(updateConfirmModal(null));
  dispatch(updateConfirmModal({ okTheme: VessaButtonColor.Danger, onClickClose, ...question }));
}
