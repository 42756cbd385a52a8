/*
 * Opens the confirmation dialog with the caller's question and handlers, and adds the text and the
 * warning colour of the button that continues.
 */
import { type ConfirmModalState, VessaButtonColor } from '../../../shared/dialogs';
import { updateConfirmModal } from '../../../store/dialogs/slice';
import { dispatch } from '../../../store/page_store';

/** For what lets others see more of us. */
export function askBeforeTurningOn(
  question: Pick<ConfirmModalState, 'i18nMessage' | 'onClickCancel' | 'onClickOk' | 'title'>,
): void {
  dispatch(
    updateConfirmModal({
      ...question,
      okText: { token: 'theContinue' },
      okTheme: VessaButtonColor.Danger,
      // A null state closes the dialog.
      onClickClose: () => dispatch(updateConfirmModal(null)),
    }),
  );
}
