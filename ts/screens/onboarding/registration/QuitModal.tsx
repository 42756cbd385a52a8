/*
 * Shows a warning and runs the callbacks that were stored together with its message. Its buttons
 * and the wrapper's `onClose` finally dispatch `updateQuitModal(null)`, which clears the state
 * that `ModalContainer` renders this dialog from. While the quit callback is pending, `isLoading`
 * disables both buttons and makes `onClose` do nothing.
 */
import { useState } from 'react';
import { useDispatch } from 'react-redux';
import { tr } from '../../../localization/locale_tools';
import { VessaButtonColor, VessaButtonType } from '../../../shared/dialogs';
import { type QuitModalProps, updateQuitModal } from '../../../store/onboarding/store';
import { VessaButton } from '../../../ui/buttons/VessaButton';
import { ModalBasicHeader } from '../../../ui/dialog/ModalBasicHeader';
import { ModalActionsContainer, ModalDescription } from '../../../ui/dialog/parts';
import { VessaWrapperModal } from '../../../ui/dialog/VessaWrapperModal';
import { log } from '../../../util/logger';

/** Asks for confirmation before the user leaves an incomplete registration. */
export function QuitModal({ i18nMessage, onClickOk, onClickCancel }: QuitModalProps) {
  const dispatch = useDispatch();
  const [isLoading, setIsLoading] = useState(false);
  const close = () => dispatch(updateQuitModal(null));
  const quit = async () => {
    setIsLoading(true);
    try {
      // The callback is optional. The one from `askToQuit` notifies the main process to restart
      // the application or to reset the database.
      await onClickOk?.();
    } catch (error) {
      log.warn('could not leave the onboarding:', error);
    }
    // Also reached after a failure, which is only logged: the dialog goes away and the user is
    // back in the onboarding.
    close();
  };
  // Only the cancel button runs `onClickCancel`; closing through the wrapper skips it.
  const cancel = () => {
    onClickCancel?.();
    close();
  };
  return (
    <VessaWrapperModal
      modalId="confirmModal"
      headerChildren={<ModalBasicHeader title={tr('warning')} />}
      onClose={() => isLoading || close()}
      buttonChildren={
        <ModalActionsContainer buttonType={VessaButtonType.Simple}>
          <VessaButton
            text={tr('quitButton')}
            buttonType={VessaButtonType.Simple}
            buttonColor={VessaButtonColor.Danger}
            disabled={isLoading}
            onClick={quit}
            dataTestId="vessa-confirm-ok-button"
          />
          <VessaButton
            text={tr('cancel')}
            buttonType={VessaButtonType.Simple}
            disabled={isLoading}
            onClick={cancel}
            dataTestId="vessa-confirm-cancel-button"
          />
        </ModalActionsContainer>
      }
    >
      <ModalDescription localizerProps={i18nMessage} dataTestId="modal-description" />
    </VessaWrapperModal>
  );
}
